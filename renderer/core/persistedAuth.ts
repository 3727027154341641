/** The signed-in user. */
export interface UserInfo {
  uid: number
  username: string
  real_name: string
  head_img: string
  /** 1: the site's owner account, in a factory site its administrator. */
  is_admin: number
}

export interface SiteInfo {
  site_id: number
  site_name?: string
  site_title?: string
}

/** The stored login, which survives a restart. Requests carry its token and site; only signing out brings its own. */
export interface PersistedAuth {
  token: string
  siteId: number
  currentStoreId: number
  user: Partial<UserInfo>
  site: SiteInfo | null
}

const STORAGE_KEY = 'laundry.pos.auth'

const text = (value: unknown) => (typeof value === 'string' ? value : '')
const id = (value: unknown) => (Number.isSafeInteger(value) && (value as number) > 0 ? (value as number) : 0)
const record = (value: unknown): Record<string, unknown> | null =>
  value !== null && typeof value === 'object' && !Array.isArray(value) ? (value as Record<string, unknown>) : null

/** Whatever is missing or damaged reads as signed out; reading never fails. */
export function readPersistedAuth(): PersistedAuth {
  const stored = record(parse(localStorage.getItem(STORAGE_KEY))) ?? {}
  return {
    token: text(stored.token),
    siteId: id(stored.siteId),
    currentStoreId: id(stored.currentStoreId),
    user: record(stored.user) ?? {},
    site: record(stored.site) as SiteInfo | null,
  }
}

export function persistAuth(auth: PersistedAuth): void {
  localStorage.setItem(STORAGE_KEY, JSON.stringify(auth))
}

export function clearPersistedAuth(): void {
  localStorage.removeItem(STORAGE_KEY)
}

function parse(json: string | null): unknown {
  try {
    return JSON.parse(json ?? 'null')
  } catch {
    return null
  }
}
