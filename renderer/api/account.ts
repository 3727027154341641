import { get, post, put } from '../core/client'
import type { SiteInfo, UserInfo } from '../core/persistedAuth'

export interface LoginResult {
  token: string
  site_id: number
  site_info: SiteInfo
  userinfo: UserInfo
}

/** A node of the menu tree; its own key, its `auth` keys and those of its children are the user's permissions. */
export interface MenuNode {
  menu_key: string
  auth?: string[]
  children?: MenuNode[]
}

/**
 * The answer when an SMS code was sent. `key` goes back with the code; after `retry_after` seconds another one may be
 * asked for.
 */
export interface SentCode {
  key: string
  retry_after: number
}

export interface MobileCode {
  mobile: string
  mobile_key: string
  mobile_code: string
}

export interface PasswordReset {
  reset_key: string
  mobile_code: string
  password: string
  password_confirm: string
}

export interface MobileBinding {
  mobile_bound: boolean
  masked_mobile: string
}

/** Empty passwords leave the password as it is. */
export interface UserEdit {
  real_name: string
  head_img: string
  password: string
  original_password: string
}

export const loginSite = (username: string, password: string) => get<LoginResult>('login/site', { username, password })
export const sendPosMobileCode = (mobile: string) => post<SentCode>('laundry/pos/login/mobile/code', { mobile })
export const loginPosMobile = (code: MobileCode) => post<LoginResult>('laundry/pos/login/mobile', code)
export const sendPosPasswordResetCode = (mobile: string) =>
  post<SentCode>('laundry/pos/password/reset/code', { mobile })
export const resetPosPassword = (reset: PasswordReset) => post('laundry/pos/password/reset', reset)
export const getPosMobileBindingStatus = () => get<MobileBinding>('laundry/pos/account/mobile')
export const sendPosMobileBindingCode = (mobile: string) =>
  post<SentCode>('laundry/pos/account/mobile/code', { mobile })
export const bindPosMobile = (code: MobileCode) => put<MobileBinding>('laundry/pos/account/mobile', code)
/** Sends the login's own token, since this computer has already forgotten it. */
export const logoutSite = (token: string, siteId: number) =>
  put('auth/logout', undefined, { headers: { token, 'site-id': String(siteId) } })

export const getCurrentUser = () => get<UserInfo>('auth/get')
export const updateCurrentUser = (edit: UserEdit) => put('auth/edit', edit)
export const getCurrentSite = () => get<SiteInfo>('auth/site')

export async function getAuthMenus(): Promise<MenuNode[]> {
  const menus = await get<MenuNode[] | null>('auth/authmenu', { addon: 'all' })
  return Array.isArray(menus) ? menus : []
}
