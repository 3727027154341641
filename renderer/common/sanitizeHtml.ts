import DOMPurify from 'dompurify'
import { resolveImageUrl } from '../core/resolveImageUrl'

const tags =
  'a b blockquote br caption code col colgroup dd del div dl dt em figcaption figure h1 h2 h3 h4 h5 h6 hr i img ins li ' +
  'mark ol p pre s section small source span strong sub sup table tbody td tfoot th thead tr u ul video'
const attributes = 'align alt colspan controls dir height href poster rowspan src start style title type width'

const harmlessStyle = new RegExp(
  '^(color|background-color|clear|direction|display|float|font-(family|size|style|weight)|line-height|' +
    'list-style-type|vertical-align|white-space|' +
    'text-(align|indent|decoration.*)|(min-|max-)?(width|height)|(margin|padding)-.*|border-.*-(color|radius|style|width))$',
)

const purifier = DOMPurify(window)
purifier.addHook('afterSanitizeAttributes', (node, _, { ALLOWED_ATTR: allowed }) => {
  // Many articles have a section for each line. Its styles could hide the line: the words may be white, on a picture that
  // isn't shown.
  if (node.localName === 'section') node.removeAttribute('style')
  if (node instanceof HTMLElement) keepHarmlessStyles(node)
  if (node instanceof HTMLAnchorElement && !/^https:\/\//i.test(node.getAttribute('href') ?? '')) {
    node.removeAttribute('href')
  }
  if (node instanceof HTMLImageElement) node.setAttribute('src', resolveImageUrl(node.getAttribute('src')))
  if (node instanceof HTMLVideoElement && allowed?.includes('controls')) node.setAttribute('controls', '')
  for (const name of node.matches('video, source') ? ['src', 'poster'] : []) {
    if (node.hasAttribute(name)) node.setAttribute(name, resolveImageUrl(node.getAttribute(name)))
  }
})

function keepHarmlessStyles(element: HTMLElement): void {
  if (!element.hasAttribute('style')) return
  const kept = [...element.style]
    .filter(name => harmlessStyle.test(name))
    .map(name => `${name}: ${element.style.getPropertyValue(name)}`)
  if (kept.length > 0) element.setAttribute('style', kept.join('; '))
  else element.removeAttribute('style')
}

/**
 * Keeps formatted text, lists, tables, pictures and films. Drops whatever else could load something, and whatever could
 * act or cover the page. With `still`, links lead nowhere and films don't play.
 */
export const sanitizeHtml = (html: string, still = false): string =>
  purifier.sanitize(html, {
    ALLOWED_TAGS: tags.split(' '),
    ALLOWED_ATTR: attributes.split(' ').filter(name => !still || (name !== 'href' && name !== 'controls')),
    ALLOW_DATA_ATTR: false,
    ALLOW_ARIA_ATTR: false,
  })

const keeper = DOMPurify(window)

/**
 * For a text that is sent on to customers. Nothing is changed but what could act, which is taken out: scripts, forms,
 * or another page in a frame.
 */
export const withoutScripts = (html: string): string =>
  keeper.sanitize(html, {
    ADD_TAGS: ['#comment'],
    FORBID_TAGS: [
      'button',
      'datalist',
      'dialog',
      'fieldset',
      'form',
      'input',
      'optgroup',
      'option',
      'select',
      'textarea',
    ],
    ADD_ATTR: name => !name.startsWith('on'),
    // Addresses that open an app, as in a link to a chat.
    ALLOW_UNKNOWN_PROTOCOLS: true,
    // Without this, styles at the beginning of the text are lost.
    FORCE_BODY: true,
  })
