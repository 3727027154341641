const emptyWords = /<(a|b|code|del|em|font|i|ins|mark|s|small|span|strong|sub|sup|u)\b[^>]*><\/\1>/g

/** Without the empty <b></b> that editing leaves behind, and with colours as people write them. */
export function tidied(markup: string): string {
  const rest = markup.replace(emptyWords, '')
  return rest === markup ? withHexColours(markup) : tidied(rest)
}

/** The browser makes rgb(…) of them. */
const withHexColours = (markup: string): string =>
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

/** Plain words, every line of them a paragraph; a single one goes on with the sentence that it comes into. */
export function wordsOf(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup, 'text/html')
  const lineEnd = '\u2028'
  for (const element of body.querySelectorAll(`br, li, tr, dt, dd, ${blocks}`)) element.after(lineEnd)
  // The wide blanks with which a paragraph begins are part of it.
  const lines = (body.textContent ?? '').split(lineEnd).flatMap(text => text.replace(/^[ \r\n]+|\s+$/g, '') || [])
  const paragraphs = lines.map(line => Object.assign(document.createElement('p'), { textContent: line }))
  return paragraphs.length > 1 ? paragraphs.map(one => one.outerHTML).join('') : (paragraphs[0]?.innerHTML ?? '')
}

/** People leave out the beginning of an address, which would then be looked for on the customers' page's own host. */
export const fullAddress = (typed: string): string =>
  /^[\w-]+(\.[\w-]+)+([:/?#]|$)/.test(typed) ? `https://${typed}` : typed
