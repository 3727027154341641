import { useDocumentVisibility, useIntervalFn } from '@vueuse/core'
import { watch } from 'vue'
import { useAuthStore } from '../core/useAuthStore'

/**
 * Refreshes what the frame shows beside the screens: at once, when the login or the place of work changes, when the
 * window comes back, and every minute.
 */
export function useKeptFresh(refresh: () => unknown): void {
  const auth = useAuthStore()
  watch(
    () => [auth.isAuthenticated, auth.siteId, auth.workspaceType, auth.currentStoreId, auth.currentFactoryId],
    refresh,
    { immediate: true },
  )
  const visibility = useDocumentVisibility()
  watch(visibility, () => visibility.value === 'visible' && refresh())
  useIntervalFn(refresh, 60_000)
}
