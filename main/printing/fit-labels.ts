/**
 * Its source is copied into the printed page and runs there, so it can use nothing from outside itself.
 *
 * A label is small, and its texts have no fixed length. Texts that don't fit are drawn smaller, as long as they can be
 * read, and are then cut or left out step by step. Names and notes lose their ends, but a code, a number or a price is
 * printed as a whole or not at all.
 */
export function fitLabels(): void {
  for (const text of document.querySelectorAll<HTMLElement>('.text')) {
    const fontSize = parseFloat(getComputedStyle(text).fontSize)
    const smallest = 6 / fontSize
    const isTooHigh = () => text.scrollHeight > text.clientHeight + 1
    // A long name is cut after its first characters, so that it doesn't make everything else smaller.
    let mayCut = true
    const isCutEnough = (part: Element) => mayCut && part.matches('.name') && part.clientWidth > 5 * fontSize
    const isTooWide = () =>
      [...text.querySelectorAll('p, span')].some(part => part.scrollWidth > part.clientWidth && !isCutEnough(part))

    const fitsAt = (scale: number) => {
      text.style.setProperty('--scale', String(scale))
      return !isTooHigh() && !isTooWide()
    }
    /** Finds the largest letters that fit, in few steps: a customer waits while sixty labels are laid out. */
    const shrinkTo = (limit: number) => {
      if (fitsAt(1)) return true
      if (!fitsAt(limit)) return false
      let [fitting, tooLarge] = [limit, 1]
      while (tooLarge - fitting > 0.02) {
        const middle = (fitting + tooLarge) / 2
        if (fitsAt(middle)) fitting = middle
        else tooLarge = middle
      }
      return fitsAt(fitting)
    }

    if (text.matches('.tag')) {
      // Small letters are hard to read. Where the paper is high enough, lines run on instead, or lose their headings.
      const fits = (limit: number, looks = ['', 'running', 'running narrow', 'narrow']) =>
        looks.some(look => {
          text.className = `text tag ${look}`
          return shrinkTo(limit)
        })
      /** Cuts a name as late as the height allows, since wash method and colour stand behind it. */
      const runOn = () => {
        const garment = text.querySelector<HTMLElement>('.garment')
        text.classList.add('whole')
        for (let lines = 9; garment && lines > 0; lines--) {
          garment.style.webkitLineClamp = String(lines)
          if (!isTooHigh()) return
        }
        text.classList.remove('whole')
      }
      mayCut = false
      if (fits(0.9, ['', 'running', 'running whole'])) continue
      mayCut = true
      if (!fits(0.9) && !fits(smallest)) {
        text.querySelector('.price')?.remove()
        fits(smallest)
      }
      runOn()
      continue
    }

    if (shrinkTo(0.8)) continue
    text.classList.add('crowded')
    if (shrinkTo(smallest)) continue
    if (isTooWide()) text.classList.add('narrow')
    if (shrinkTo(smallest)) continue
    text.classList.add('cut')
    if (shrinkTo(smallest)) continue
    const notes = text.querySelector<HTMLElement>('.garment')
    for (let lines = 9; notes && lines > 0 && isTooHigh(); lines--) notes.style.webkitLineClamp = String(lines)
  }
}
