/**
 * Runs in the printed page. A label is small and its texts have no fixed length: where they don't fit, they are drawn
 * smaller, as long as they can be read, and then give way step by step. Names and notes lose their ends; a code, a
 * number or a price is there as a whole or not at all.
 */
export function fitLabels(): void {
  for (const text of document.querySelectorAll<HTMLElement>('.text')) {
    const fontSize = parseFloat(getComputedStyle(text).fontSize)
    const smallest = 6 / fontSize
    const isTooHigh = () => text.scrollHeight > text.clientHeight + 1
    // A long name is simply cut: it doesn't make everything else smaller. Its first characters have to be there.
    const isCutEnough = (part: Element) => part.matches('.name') && part.clientWidth > 4 * fontSize
    const isTooWide = () =>
      [...text.querySelectorAll('p, span')].some(part => part.scrollWidth > part.clientWidth && !isCutEnough(part))

    const shrinkTo = (limit: number) => {
      for (let scale = 1; scale >= limit; scale -= 0.02) {
        text.style.setProperty('--scale', String(scale))
        if (!isTooHigh() && !isTooWide()) return true
      }
      return false
    }

    const isTag = text.matches('.tag')
    if (shrinkTo(isTag ? smallest : 0.8)) continue
    if (isTag) text.querySelector('.price')?.remove()
    else text.classList.add('crowded')
    if (shrinkTo(smallest)) continue
    if (isTooWide()) text.classList.add('narrow')
    if (shrinkTo(smallest)) continue
    const notes = text.querySelector<HTMLElement>('.garment')
    for (let lines = 9; notes && lines > 0 && isTooHigh(); lines--) notes.style.webkitLineClamp = String(lines)
  }
}
