/**
 * Origin and path of a back-end, or null for an unusable address. Printers, photos and logins are stored under it. Page
 * and host must write it alike, or neither finds what the other has stored.
 */
export function serverAddress(value: unknown): string | null {
  if (typeof value !== 'string' || value.length > 2048 || !URL.canParse(value)) return null
  const { protocol, username, password, origin, pathname } = new URL(value)
  if (!['http:', 'https:'].includes(protocol) || username || password) return null
  return origin + pathname.replace(/\/+$/, '')
}
