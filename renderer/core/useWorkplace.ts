import { computed, ref, type Ref } from 'vue'
import { getAccessibleFactories, type AccessibleFactory } from '../api/factory'
import { getAccessibleStores, getSiteCapabilityVersion, type AccessibleStore, type SiteKind } from '../api/stores'
import { isUnanswered } from './client'
import { runOncePerSite } from './runOncePerSite'
import { createWorkspaceContext, selectWorkspaceId, type WorkspaceContext } from './workspace'

interface Login {
  siteId: Ref<number>
  currentStoreId: Ref<number>
  isAuthenticated: Ref<boolean>
  save: () => void
  /** The answer, or undefined if the login that asked has ended by then. */
  ofSameLogin: <T>(request: () => Promise<T>) => Promise<T | undefined>
}

/** The auth store's half that knows where the user works: the site's kind, its stores or factories, the current one. */
export function useWorkplace({ siteId, currentStoreId, isAuthenticated, save, ofSameLogin }: Login) {
  const accessibleStores = ref<AccessibleStore[]>([])
  const accessibleFactories = ref<AccessibleFactory[]>([])
  const currentFactoryId = ref(0)
  const workspaceContext = ref<WorkspaceContext | null>(null)
  const capabilityVersion = ref<SiteKind | null>(null)

  const currentStore = computed(() => accessibleStores.value.find(({ id }) => id === currentStoreId.value) ?? null)
  const currentFactory = computed(
    () => accessibleFactories.value.find(({ id }) => id === currentFactoryId.value) ?? null,
  )
  const workspaceType = computed(() => workspaceContext.value?.workspaceType ?? null)

  /** Reads the kind of the site. If that fails, the last known one stays. */
  const capabilityRun = runOncePerSite(siteId, async isCurrent => {
    const { package_type } = await getSiteCapabilityVersion()
    if (isCurrent()) capabilityVersion.value = package_type
  })

  const workspaceRun = runOncePerSite(siteId, async isCurrent => {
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
      // If no answer came, the user stays in their workspace.
      if (isCurrent() && !isUnanswered(error)) workspaceContext.value = null
      throw error
    }
  })

  async function refreshCapability(): Promise<void> {
    if (isAuthenticated.value) await capabilityRun.start()
    else capabilityVersion.value = null
  }

  async function initializeWorkspace(force = false): Promise<WorkspaceContext> {
    if (!isAuthenticated.value) throw new Error('登录状态已失效')
    if (!force && workspaceContext.value?.siteId === siteId.value) return workspaceContext.value
    return workspaceRun.start()
  }

  function enterWorkspace(kind: SiteKind): WorkspaceContext {
    const workspaceId = kind === 'FACTORY' ? currentFactoryId.value : currentStoreId.value
    return (workspaceContext.value = createWorkspaceContext(siteId.value, kind, workspaceId))
  }

  /** If no store is enabled, the first one becomes the current one all the same, so that its data can be looked at. */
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

  async function refreshStores(): Promise<void> {
    if (!isAuthenticated.value) return
    if (capabilityVersion.value === 'FACTORY') return setAccessibleStores([])
    const stores = await ofSameLogin(getAccessibleStores)
    if (stores) setAccessibleStores(stores)
  }

  function leaveWorkplace(): void {
    accessibleStores.value = []
    currentStoreId.value = 0
    accessibleFactories.value = []
    currentFactoryId.value = 0
    workspaceContext.value = null
    capabilityVersion.value = null
    capabilityRun.drop()
    workspaceRun.drop()
  }

  return {
    accessibleStores,
    accessibleFactories,
    currentFactoryId,
    workspaceContext,
    capabilityVersion,
    currentStore,
    currentFactory,
    workspaceType,
    refreshCapability,
    initializeWorkspace,
    setAccessibleStores,
    refreshStores,
    selectStore,
    selectFactory,
    leaveWorkplace,
  }
}
