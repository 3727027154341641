// The build's settings. The build writes them into settings.js, which the page loads before anything else;
// so one build can be pointed at another back-end without being made again.
export interface BuildSettings {
  /** Every path of the admin API is relative to this address. */
  adminApiUrl: string
  /** Empty: derived from the admin API's address. */
  publicApiUrl: string
  /** Image paths are resolved against it; empty: the admin API's origin. */
  imageHost: string
  /** In milliseconds. */
  requestTimeout: string
  /** The customers' and the administrators' mobile pages; empty: the admin API's origin. */
  mobilePagesUrl: string
  /** The maker's web site. */
  websiteUrl: string
}

declare global {
  var buildSettings: Partial<BuildSettings> | undefined
}

const given = globalThis.buildSettings ?? {}
const withSlash = (address: string) => (address.endsWith('/') ? address : `${address}/`)

export const settings: Readonly<BuildSettings> = {
  adminApiUrl: withSlash(given.adminApiUrl || 'http://127.0.0.1:5860/adminapi/'),
  publicApiUrl: given.publicApiUrl ?? '',
  imageHost: given.imageHost ?? '',
  requestTimeout: given.requestTimeout ?? '15000',
  mobilePagesUrl: given.mobilePagesUrl ?? '',
  websiteUrl: given.websiteUrl || 'https://www.example.com/',
}

/** The public API works without login. Unless it has an address of its own, it stands beside the admin API. */
export function publicApiBaseUrl({ publicApiUrl, adminApiUrl } = settings): string {
  if (publicApiUrl.trim()) return withSlash(publicApiUrl.trim())
  const address = new URL(adminApiUrl)
  address.pathname = address.pathname.replace(/\/adminapi\/?$/i, '/api/')
  return address.href
}

/** Where the mobile pages begin, without a slash at the end. */
export function mobilePagesBaseUrl({ mobilePagesUrl, adminApiUrl } = settings): string {
  return (mobilePagesUrl.trim() || new URL(adminApiUrl).origin).replace(/\/+$/, '')
}
