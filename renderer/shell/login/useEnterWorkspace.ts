import { useRoute, useRouter, type RouteLocationRaw, type Router } from 'vue-router'
import { useAuthStore } from '../../core/useAuthStore'
import { canAccessWorkspaceRoute, workspaceHomeRouteName, type WorkspaceType } from '../../core/workspace'

/** Leaves the login screen for where the user wanted to go; the login doesn't stay in the history. */
export function useEnterWorkspace() {
  const auth = useAuthStore()
  const route = useRoute()
  const router = useRouter()
  return () => router.replace(postLoginDestination(router, auth.workspaceType, route.query.redirect))
}

/** The address that the login interrupted, when this workspace has it; else the workspace's home. */
export function postLoginDestination(
  router: Pick<Router, 'resolve'>,
  workspaceType: WorkspaceType | null,
  redirect: unknown,
): RouteLocationRaw {
  const home = { name: workspaceHomeRouteName(workspaceType) }
  if (typeof redirect !== 'string' || !redirect) return home
  try {
    const target = router.resolve(redirect)
    return target.name && canAccessWorkspaceRoute(workspaceType, target.meta.workspaceType) ? redirect : home
  } catch {
    return home
  }
}
