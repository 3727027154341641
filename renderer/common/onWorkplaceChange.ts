import { watch } from 'vue'
import { useAuthStore } from '../core/useAuthStore'

/**
 * Calls `enter` now, and whenever site, store or factory changes, but not when the user has signed out. In a store
 * `factoryId` is 0.
 */
export function onWorkplaceChange(enter: (factoryId: number) => unknown): void {
  const auth = useAuthStore()
  watch(
    () => [auth.siteId, auth.currentStoreId, auth.currentFactoryId] as const,
    ([, , factoryId]) => auth.isAuthenticated && void enter(factoryId),
    { immediate: true },
  )
}
