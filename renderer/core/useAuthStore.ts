import { defineStore } from 'pinia'
import { computed, ref } from 'vue'
import {
  getAuthMenus,
  getCurrentSite,
  loginPosMobile,
  loginSite,
  logoutSite,
  type LoginResult,
  type SiteInfo,
  type UserInfo,
} from '../api/account'
import { getAccessibleFactories, type AccessibleFactory } from '../api/factory'
import { getAccessibleStores, getSiteCapabilityVersion, type AccessibleStore, type SiteKind } from '../api/stores'
import { errorText } from '../common/errorText'
import { clearPersistedAuth, persistAuth, readPersistedAuth } from './persisted-auth'
import { runOncePerSite } from './runOncePerSite'
import { usePermissionStore } from './usePermissionStore'
import { createWorkspaceContext, selectWorkspaceId, type WorkspaceContext } from './workspace'

/** The login, and where the user works. Everything that ends or replaces a login drops what it still waits for. */
export const useAuthStore = defineStore('auth', () => {
  const permissions = usePermissionStore()
  const persisted = readPersistedAuth()

  const token = ref(persisted.token)
  const siteId = ref(persisted.siteId)
  const user = ref<Partial<UserInfo>>(persisted.user)
  const site = ref<SiteInfo | null>(persisted.site)
  const accessibleStores = ref<AccessibleStore[]>([])
  const currentStoreId = ref(persisted.currentStoreId)
  const accessibleFactories = ref<AccessibleFactory[]>([])
  const currentFactoryId = ref(0)
  const workspaceContext = ref<WorkspaceContext | null>(null)
  const capabilityVersion = ref<SiteKind | null>(null)

  const isAuthenticated = computed(() => token.value !== '' && siteId.value > 0)
  const displayName = computed(() => user.value.real_name || user.value.username || '系统用户')
  const siteName = computed(() => site.value?.site_name || site.value?.site_title || `Site ${siteId.value}`)
  const currentStore = computed(() => accessibleStores.value.find(({ id }) => id === currentStoreId.value) ?? null)
  const currentFactory = computed(
    () => accessibleFactories.value.find(({ id }) => id === currentFactoryId.value) ?? null,
  )
  const workspaceType = computed(() => workspaceContext.value?.workspaceType ?? null)

  function save(): void {
    persistAuth({
      token: token.value,
      siteId: siteId.value,
      currentStoreId: currentStoreId.value,
      user: user.value,
      site: site.value,
    })
  }

  // ---- login

  let loginNumber = 0

  const login = (username: string, password: string) => enter(() => loginSite(username, password))
  const loginByMobile = (mobile: string, mobile_key: string, mobile_code: string) =>
    enter(() => loginPosMobile({ mobile, mobile_key, mobile_code }))

  /** Only the newest login counts: an answer that comes after another login began, or after its end, changes nothing. */
  async function enter(request: () => Promise<LoginResult>): Promise<void> {
    const number = ++loginNumber
    const assertNewest = () => {
      if (number !== loginNumber) throw new Error('本次登录已取消')
    }
    const reply = await request()
    assertNewest()
    applyLoginResult(reply)
    try {
      await refreshPermissions(true)
      assertNewest()
      await initializeWorkspace(true)
    } catch (error) {
      if (number === loginNumber) clearSession()
      throw error
    }
  }

  function applyLoginResult(reply: LoginResult): void {
    reset()
    const replySiteId = Number(reply.site_id || reply.site_info?.site_id || 0)
    if (!reply.token || !replySiteId) throw new Error('当前账号没有可用 Site，无法登录桌面端')
    token.value = reply.token
    siteId.value = replySiteId
    user.value = reply.userinfo ?? {}
    site.value = reply.site_info ?? { site_id: replySiteId }
    save()
  }

  async function logout(): Promise<void> {
    const ending = token.value
    try {
      if (ending) await logoutSite()
    } finally {
      // The answer may come when another login has begun.
      if (token.value === ending) clearSession()
    }
  }

  function clearSession(): void {
    loginNumber++
    reset()
    clearPersistedAuth()
  }

  function reset(): void {
    token.value = ''
    siteId.value = 0
    user.value = {}
    site.value = null
    accessibleStores.value = []
    currentStoreId.value = 0
    accessibleFactories.value = []
    currentFactoryId.value = 0
    workspaceContext.value = null
    capabilityVersion.value = null
    capabilityRun.drop()
    permissionRun.drop()
    workspaceRun.drop()
    permissions.clear()
  }

  // ---- what the back-end says about the login: each is asked once at a time, and late answers are dropped

  const currentSiteId = () => siteId.value

  const capabilityRun = runOncePerSite(currentSiteId, async isCurrent => {
    try {
      const { package_type } = await getSiteCapabilityVersion()
      if (isCurrent()) capabilityVersion.value = package_type
    } catch (error) {
      if (isCurrent()) capabilityVersion.value = null
      throw error
    }
  })

  const permissionRun = runOncePerSite(currentSiteId, async isCurrent => {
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

  const workspaceRun = runOncePerSite(currentSiteId, async isCurrent => {
    const assertCurrent = () => {
      if (!isCurrent()) throw new Error('工作区加载已失效')
    }
    try {
      await refreshCapability()
      assertCurrent()
      const kind = capabilityVersion.value
      if (!kind) throw new Error('无法确认当前站点版本')
      if (kind === 'FACTORY') {
        const factories = await getAccessibleFactories()
        assertCurrent()
        setAccessibleStores([])
        setAccessibleFactories(factories)
        if (!currentFactoryId.value) throw new Error('当前账号未分配可操作工厂')
      } else {
        const stores = await getAccessibleStores()
        assertCurrent()
        setAccessibleFactories([])
        setAccessibleStores(Array.isArray(stores) ? stores : [])
        if (!currentStoreId.value) throw new Error('当前账号未分配可操作门店')
      }
      return enterWorkspace(kind)
    } catch (error) {
      if (isCurrent()) workspaceContext.value = null
      throw error
    }
  })

  async function refreshCapability(): Promise<void> {
    if (isAuthenticated.value) await capabilityRun.start()
    else capabilityVersion.value = null
  }

  /** Never fails: true when the permissions are there. */
  async function refreshPermissions(force = false): Promise<boolean> {
    if (!isAuthenticated.value) {
      permissions.clear()
      return false
    }
    if (!force && permissions.loaded) return !permissions.loadError
    return permissionRun.start()
  }

  async function initializeWorkspace(force = false): Promise<WorkspaceContext> {
    if (!isAuthenticated.value) throw new Error('登录状态已失效')
    if (!force && workspaceContext.value?.siteId === siteId.value) return workspaceContext.value
    return workspaceRun.start()
  }

  // ---- the current store or factory

  function enterWorkspace(kind: SiteKind): WorkspaceContext {
    const workspaceId = kind === 'FACTORY' ? currentFactoryId.value : currentStoreId.value
    return (workspaceContext.value = createWorkspaceContext(siteId.value, kind, workspaceId))
  }

  /** A list without any enabled store still has a current one, its first: it can be looked at. */
  function setAccessibleStores(stores: AccessibleStore[]): void {
    accessibleStores.value = stores
    const enabled = stores.filter(({ status }) => status === 1)
    if (!enabled.some(({ id }) => id === currentStoreId.value)) {
      const next = enabled.find(({ is_default }) => is_default === 1) ?? enabled[0] ?? stores[0]
      currentStoreId.value = next?.id ?? 0
      if (isAuthenticated.value) save()
    }
    if (workspaceType.value === 'STORE' && capabilityVersion.value && currentStoreId.value) {
      enterWorkspace(capabilityVersion.value)
    }
  }

  function setAccessibleFactories(factories: AccessibleFactory[]): void {
    accessibleFactories.value = factories
    if (!factories.some(({ id, status }) => id === currentFactoryId.value && (status ?? 1) === 1)) {
      currentFactoryId.value = selectWorkspaceId(factories)
    }
    if (workspaceType.value === 'FACTORY' && currentFactoryId.value) enterWorkspace('FACTORY')
  }

  function selectStore(storeId: number): void {
    if (!accessibleStores.value.some(({ id, status }) => id === storeId && status === 1)) return
    currentStoreId.value = storeId
    if (capabilityVersion.value && capabilityVersion.value !== 'FACTORY') enterWorkspace(capabilityVersion.value)
    save()
  }

  function selectFactory(factoryId: number): void {
    if (!accessibleFactories.value.some(({ id, status }) => id === factoryId && (status ?? 1) === 1)) return
    currentFactoryId.value = factoryId
    if (capabilityVersion.value === 'FACTORY') enterWorkspace('FACTORY')
  }

  /** The answer, or nothing when the login that asked is over by then. */
  async function askedBySameLogin<T>(request: () => Promise<T>): Promise<T | undefined> {
    const asking = token.value
    const answer = await request()
    return asking === token.value ? answer : undefined
  }

  async function refreshStores(): Promise<void> {
    if (!isAuthenticated.value) return
    if (capabilityVersion.value === 'FACTORY') return setAccessibleStores([])
    const stores = await askedBySameLogin(getAccessibleStores)
    if (stores) setAccessibleStores(stores)
  }

  async function refreshSite(): Promise<void> {
    if (!isAuthenticated.value) return
    const answer = await askedBySameLogin(getCurrentSite)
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
    accessibleStores,
    currentStoreId,
    accessibleFactories,
    currentFactoryId,
    workspaceContext,
    capabilityVersion,
    isAuthenticated,
    displayName,
    siteName,
    currentStore,
    currentFactory,
    workspaceType,
    login,
    loginByMobile,
    logout,
    clearSession,
    refreshCapability,
    refreshPermissions,
    initializeWorkspace,
    setAccessibleStores,
    refreshStores,
    selectStore,
    selectFactory,
    refreshSite,
  }
})
