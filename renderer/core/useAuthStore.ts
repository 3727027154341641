import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import { getAuthMenus, getCurrentSite, loginPosMobile, loginSite, logoutSite, type LoginResult } from '../api/account'
import { errorText } from '../common/values/errorText'
import { clearPersistedAuth, persistAuth, readPersistedAuth, type SiteInfo, type UserInfo } from './persistedAuth'
import { runOncePerSite } from './runOncePerSite'
import { usePermissionStore } from './usePermissionStore'
import { useWorkplace } from './useWorkplace'

/** The login, and where the user works. */
export const useAuthStore = defineStore('auth', () => {
  const permissions = usePermissionStore()
  const persisted = readPersistedAuth()

  const token = ref(persisted.token)
  const siteId = ref(persisted.siteId)
  const user = ref<Partial<UserInfo>>(persisted.user)
  const site = ref<SiteInfo | null>(persisted.site)
  const currentStoreId = ref(persisted.currentStoreId)

  const isAuthenticated = computed(() => token.value !== '' && siteId.value > 0)
  const displayName = computed(() => user.value.real_name || user.value.username || '系统用户')
  const siteName = computed(() => site.value?.site_name || site.value?.site_title || `Site ${siteId.value}`)

  function save(): void {
    persistAuth({
      token: token.value,
      siteId: siteId.value,
      currentStoreId: currentStoreId.value,
      user: user.value,
      site: site.value,
    })
  }

  /** The answer, or undefined if the login that asked has ended by then. */
  async function ofSameLogin<T>(request: () => Promise<T>): Promise<T | undefined> {
    const asking = token.value
    const answer = await request()
    return asking === token.value ? answer : undefined
  }

  const { leaveWorkplace, ...workplace } = useWorkplace({ siteId, currentStoreId, isAuthenticated, save, ofSameLogin })

  /** Goes up whenever a login begins or ends, so that late answers to an earlier one are recognised. */
  let loginNumber = 0

  const login = (username: string, password: string) => enter(() => loginSite(username, password))
  const loginByMobile = (mobile: string, mobile_key: string, mobile_code: string) =>
    enter(() => loginPosMobile({ mobile, mobile_key, mobile_code }))

  /** Signs in. Of several logins only the newest counts, and none that was cancelled. */
  async function enter(request: () => Promise<LoginResult>): Promise<void> {
    clearSession()
    const number = loginNumber
    const reply = await request()
    if (number !== loginNumber) throw new Error('本次登录已取消')
    applyLoginResult(reply)
    try {
      await Promise.all([refreshPermissions(true), workplace.initializeWorkspace(true)])
    } catch (error) {
      if (number === loginNumber) clearSession()
      throw error
    }
  }

  function applyLoginResult(reply: LoginResult): void {
    const replySiteId = Number(reply.site_id || reply.site_info?.site_id || 0)
    if (!reply.token || !replySiteId) throw new Error('当前账号没有可用 Site，无法登录桌面端')
    token.value = reply.token
    siteId.value = replySiteId
    user.value = reply.userinfo ?? {}
    site.value = reply.site_info ?? { site_id: replySiteId }
    save()
  }

  async function logout(): Promise<void> {
    const ending = [token.value, siteId.value] as const
    // Doesn't wait for the answer: a user who closes the window before it must not be signed in at the next start.
    clearSession()
    if (ending[0]) await logoutSite(...ending)
  }

  function clearSession(): void {
    loginNumber++
    token.value = ''
    siteId.value = 0
    user.value = {}
    site.value = null
    leaveWorkplace()
    permissionRun.drop()
    permissions.clear()
    clearPersistedAuth()
  }

  const permissionRun = runOncePerSite(siteId, async isCurrent => {
    try {
      const menus = await getAuthMenus()
      if (!isCurrent()) return false
      permissions.setMenus(menus)
      return true
    } catch (error) {
      if (isCurrent()) permissions.setLoadError(errorText(error, '权限加载失败，请刷新后重试'))
      return false
    }
  })

  /** Never fails. True if the permissions are there. */
  async function refreshPermissions(force = false): Promise<boolean> {
    if (!isAuthenticated.value) {
      permissions.clear()
      return false
    }
    if (!force && permissions.loaded) return !permissions.loadError
    return permissionRun.start()
  }

  async function refreshSite(): Promise<void> {
    if (!isAuthenticated.value) return
    const answer = await ofSameLogin(getCurrentSite)
    if (!answer) return
    site.value = answer
    siteId.value = Number(answer.site_id) || siteId.value
    save()
  }

  return {
    token,
    siteId,
    user,
    site,
    currentStoreId,
    isAuthenticated,
    displayName,
    siteName,
    ...workplace,
    login,
    loginByMobile,
    logout,
    clearSession,
    refreshPermissions,
    refreshSite,
  }
})
