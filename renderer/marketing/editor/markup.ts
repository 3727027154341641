const emptyWords = /<(a|b|code|del|em|font|i|ins|mark|s|small|span|strong|sub|sup|u)\b[^>]*><\/\1>/g

/** Removes the empty <b></b> that editing leaves behind, and writes colours as #rrggbb. */
export function tidied(markup: string): string {
  const rest = markup.replace(emptyWords, '')
  return rest === markup ? withHexColours(markup) : tidied(rest)
}

/** The browser turns colours such as #147ef0 into rgb(20, 126, 240). */
const withHexColours = (markup: string): string =>
  markup.replace(/<[^>]+>/g, tag =>
    tag.replace(/rgb\((\d+), (\d+), (\d+)\)/g, (_, ...rgb) => `#${hex(rgb.slice(0, 3))}`),
  )

const hex = (numbers: string[]) => numbers.map(number => Number(number).toString(16).padStart(2, '0')).join('')

const blocks = 'p, div, section, h1, h2, h3, h4, h5, h6, ul, ol, dl, table, blockquote, pre, figure, hr'

/** Copied web pages consist of nested boxes. The innermost become paragraphs, the others are unwrapped. */
export function withParagraphs(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup, 'text/html')
  for (const box of [...body.querySelectorAll('div, section')].reverse()) {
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

/**
 * The plain text of some markup, with a paragraph for each line. A single line is no paragraph, so that it continues
 * the sentence into which it is pasted.
 */
export function wordsOf(markup: string): string {
  const { body } = new DOMParser().parseFromString(markup, 'text/html')
  const lineEnd = '\u2028'
  for (const element of body.querySelectorAll(`br, li, tr, dt, dd, ${blocks}`)) element.after(lineEnd)
  // Wide blanks at a line's beginning are kept, since Chinese paragraphs begin with them.
  const lines = (body.textContent ?? '').split(lineEnd).flatMap(text => text.replace(/^[ \r\n]+|\s+$/g, '') || [])
  const paragraphs = lines.map(line => Object.assign(document.createElement('p'), { textContent: line }))
  return paragraphs.length > 1 ? paragraphs.map(one => one.outerHTML).join('') : (paragraphs[0]?.innerHTML ?? '')
}

/** People often leave out https://. The link would then lead to the server of the page that it is on. */
export const fullAddress = (typed: string): string =>
  /^[\w-]+(\.[\w-]+)+([:/?#]|$)/.test(typed) ? `https://${typed}` : typed
