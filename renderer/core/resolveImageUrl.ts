import { settings } from './settings'

const isAddress = /^(data:|blob:|file:|https?:\/\/)/i
/** The interface's own pictures. */
const isOwnPicture = /^\/(@fs|src|assets)\//i

/** The address at which a picture of the back-end can be shown; the fallback when there is none. */
export function resolveImageUrl(
  value: string | null | undefined,
  fallback = '',
  { imageHost, adminApiUrl } = settings,
): string {
  const path = String(value ?? '').trim()
  if (!path) return fallback
  // The page is a local file, where such an address would mean another local file.
  if (path.startsWith('//')) return `https:${path}`
  if (isAddress.test(path) || isOwnPicture.test(path)) return path
  const host = imageHost.trim() || (URL.canParse(adminApiUrl) ? new URL(adminApiUrl).origin : '')
  return host ? `${host.replace(/\/+$/, '')}/${path.replace(/^\/+/, '')}` : fallback || path
}
