import { useDocumentVisibility } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { canAccessPosRoute } from '../core/permissions'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'
import { workspaceHomeRouteName } from '../core/workspace'

/** Leads away from a screen whose permission the user has lost while it was open. */
export function useWithdrawnPermission(): void {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const route = useRoute()
  const router = useRouter()

  watch(
    () => [permissions.loaded, permissions.keys.join('|')],
    () => {
      // Permissions that couldn't be read haven't been withdrawn, and leaving the screen would lose an order in hand.
      if (!auth.isAuthenticated || permissions.loadError || canAccessPosRoute(route.meta, permissions)) return
      ElMessage.warning('当前页面权限已被取消')
      if (auth.workspaceType) void router.replace({ name: workspaceHomeRouteName(auth.workspaceType) })
    },
  )

  // The kind of site may have changed while the window was away.
  const visibility = useDocumentVisibility()
  watch(visibility, () => visibility.value === 'visible' && auth.refreshCapability().catch(() => {}))
}
