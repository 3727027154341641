import { useRouter } from 'vue-router'
import { canAccessPosRoute } from '../core/permissions'
import { usePermissionStore } from '../core/usePermissionStore'

/** Ways to other screens of the floor, for those who may go there. */
export function useOpenRoute() {
  const router = useRouter()
  const permissions = usePermissionStore()
  const canOpen = (name: string) => canAccessPosRoute(router.resolve({ name }).meta, permissions)
  return { canOpen, open: (name: string) => void (canOpen(name) && router.push({ name })) }
}
