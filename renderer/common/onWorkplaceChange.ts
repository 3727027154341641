import { watch } from 'vue'
import { useAuthStore } from '../core/useAuthStore'

export interface Workplace {
  siteId: number
  /** 0 in a factory. */
  storeId: number
  /** 0 in a store. */
  factoryId: number
}

/** Calls `enter` now, and whenever site, store or factory changes, but not when the user has signed out. */
export function onWorkplaceChange(enter: (workplace: Workplace) => unknown): void {
  const auth = useAuthStore()
  watch(
    () => [auth.siteId, auth.currentStoreId, auth.currentFactoryId] as const,
    ([siteId, storeId, factoryId]) => auth.isAuthenticated && void enter({ siteId, storeId, factoryId }),
    { immediate: true },
  )
}
