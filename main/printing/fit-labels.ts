/**
 * Its source is copied into the printed page and runs there, so it can use nothing from outside itself.
 *
 * A label is small, and its texts have no fixed length. Texts that don't fit are drawn smaller, as long as they can be
 * read. If that isn't enough, the garment's text loses its end, and then long names do.
 */
export function fitLabels(): void {
  for (const text of document.querySelectorAll<HTMLElement>('.text')) {
    const fits = () =>
      [text, ...text.querySelectorAll('p')].every(
        part => part.scrollWidth <= part.clientWidth && part.scrollHeight <= part.clientHeight + 1,
      )
    const fullSize = parseFloat(getComputedStyle(text).fontSize)
    let size = fullSize
    while (size > 6 && !fits()) {
      size -= 0.5
      text.style.setProperty('--scale', String(size / fullSize))
    }
    const isTooHigh = () => text.scrollHeight > text.clientHeight + 1
    const garment = text.querySelector<HTMLElement>('.garment')
    for (let lines = 9; garment && lines > 0 && isTooHigh(); lines--) garment.style.webkitLineClamp = String(lines)
    for (const name of text.querySelectorAll('.name')) {
      const letters = [...name.textContent]
      while (letters.length > 3 && isTooHigh()) {
        letters.pop()
        name.textContent = `${letters.join('')}…`
      }
    }
  }
}
