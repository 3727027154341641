/**
 * Origin and path of a back-end, under which a computer keeps what belongs to it; none for an unusable address.
 * Page and host must write it alike, or neither finds what the other has kept.
 */
export function serverAddress(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > 2048 || !URL.canParse(value)) return null
  const { protocol, username, password, origin, pathname } = new URL(value)
  if (!['http:', 'https:'].includes(protocol) || username || password) return null
  return origin + pathname.replace(/\/+$/, '')
}
