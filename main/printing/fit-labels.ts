/**
 * Runs in the printed page. A label is small and its texts have no fixed length: where they don't fit, they are drawn
 * smaller. A title that would become too small gives up its single line; in the end the notes lose their last lines.
 */
export function fitLabels(): void {
  for (const text of document.querySelectorAll<HTMLElement>('.text')) {
    const parts = [...text.querySelectorAll('p, span')]
    const isTooHigh = () => text.scrollHeight > text.clientHeight + 1
    const isTooWide = () => parts.some(part => part.scrollWidth > part.clientWidth)

    const shrinkTo = (smallest: number) => {
      for (let scale = 1; scale >= smallest; scale -= 0.02) {
        text.style.setProperty('--scale', String(scale))
        if (!isTooHigh() && !isTooWide()) return true
      }
      return false
    }

    if (shrinkTo(0.8)) continue
    text.classList.add('crowded')
    if (shrinkTo(6 / parseFloat(getComputedStyle(text).fontSize))) continue
    const notes = text.querySelector<HTMLElement>('.garment')
    for (let lines = 9; notes && lines > 0 && isTooHigh(); lines--) notes.style.webkitLineClamp = String(lines)
  }
}
