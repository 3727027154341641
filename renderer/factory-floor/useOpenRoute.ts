import { useRouter } from 'vue-router'
import { canAccessPosRoute } from '../core/permissions'
import { usePermissionStore } from '../core/usePermissionStore'

/** Opens other screens of the factory floor, if the user may see them. */
export function useOpenRoute() {
  const router = useRouter()
  const permissions = usePermissionStore()
  const canOpen = (name: string) => canAccessPosRoute(router.resolve({ name }).meta, permissions)
  return { canOpen, open: (name: string) => void (canOpen(name) && router.push({ name })) }
}
