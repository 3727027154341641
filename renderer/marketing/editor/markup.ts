/** Colours as people write them; the browser makes rgb(…) of them. */
export const withHexColours = (markup: string): string =>
  markup.replace(/<[^>]+>/g, tag =>
    tag.replace(/rgb\((\d+), (\d+), (\d+)\)/g, (_, ...rgb) => `#${hex(rgb.slice(0, 3))}`),
  )

const hex = (numbers: string[]) => numbers.map(number => Number(number).toString(16).padStart(2, '0')).join('')

const blocks = 'p, div, h1, h2, h3, h4, h5, h6, ul, ol, dl, table, blockquote, pre, figure, hr'

/** Web pages are nests of boxes: those that hold words become paragraphs, the others go. */
export function withParagraphs(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup, 'text/html')
  for (const box of [...body.querySelectorAll('div')].reverse()) {
    if (box.querySelector(blocks)) {
      box.replaceWith(...box.childNodes)
      continue
    }
    const paragraph = document.createElement('p')
    for (const { name, value } of box.attributes) paragraph.setAttribute(name, value)
    paragraph.append(...box.childNodes)
    box.replaceWith(paragraph)
  }
  return body.innerHTML
}
