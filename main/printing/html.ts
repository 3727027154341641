// The tag `html` puts pages together. What carries the symbol is HTML already, and everything else is escaped. Data
// from outside can't carry the symbol.
const markup = Symbol('markup')

export interface Html {
  readonly [markup]: string
}

export const html = (parts: TemplateStringsArray, ...values: unknown[]): Html => ({
  [markup]: String.raw({ raw: parts }, ...values.map(toMarkup)),
})

export function toMarkup(value: unknown): string {
  if (Array.isArray(value)) return value.map(toMarkup).join('')
  return isHtml(value) ? value[markup] : escapeHtml(value)
}

const isHtml = (value: unknown): value is Html => typeof value === 'object' && value !== null && markup in value

const references: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

const escapeHtml = (value: unknown) => String(value ?? '').replace(/[&<>"']/g, character => references[character] ?? '')
