import type { RememberedLogin } from '../../bridge/desktop-api'
import { settings } from '../core/settings'

const rememberedUsernameKey = 'laundry.pos.login.username'

export const rememberedUsername = () => localStorage.getItem(rememberedUsernameKey) ?? ''

/** User name and password that this computer keeps, encrypted, for the back-end in use. */
export const readRememberedLogin = async () => (await window.desktop?.readRememberedLogin(settings.adminApiUrl)) ?? null

/** Without the desktop bridge only the user name is kept. */
export async function rememberLogin({ username, password }: RememberedLogin): Promise<void> {
  await window.desktop?.saveRememberedLogin(settings.adminApiUrl, { username, password })
  localStorage.setItem(rememberedUsernameKey, username)
}

export async function forgetLogin(): Promise<void> {
  await window.desktop?.clearRememberedLogin()
  localStorage.removeItem(rememberedUsernameKey)
}
