import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { canAccessPosRoute } from '../../core/permissions'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { factoryNavigation, navigationTarget, retailNavigation } from './navigation'

/** The entries of the current workspace that the user may open, each with its `target`. */
export function useNavigation() {
  const router = useRouter()
  const auth = useAuthStore()
  const permissions = usePermissionStore()

  const canOpen = (name: string) => canAccessPosRoute(router.resolve({ name }).meta, permissions)

  return computed(() =>
    (auth.workspaceType === 'FACTORY' ? factoryNavigation : retailNavigation).flatMap(entry => {
      const target = navigationTarget(entry, canOpen)
      return target ? [{ ...entry, target }] : []
    }),
  )
}
