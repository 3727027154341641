import { ElMessage, type MessageHandler } from 'element-plus'
import { loadRouteLocation, type NavigationGuardReturn, type RouteLocationNormalized } from 'vue-router'
import { errorText } from '../common/values/errorText'
import { isUnanswered } from './client'
import { canAccessPosRoute } from './permissions'
import { useAuthStore } from './useAuthStore'
import { usePermissionStore } from './usePermissionStore'
import { canAccessWorkspaceRoute, workspaceHomeRouteName } from './workspace'

let warning: MessageHandler | undefined

/** A refused navigation can be refused again on its way home; one warning at a time is enough. */
function warn(message: string): void {
  warning?.close()
  warning = ElMessage.warning(message)
}

/**
 * In the morning a computer may be up before its network is. Nobody could sign in again then either, so a login from
 * the day before is tried for a minute before it ends.
 */
async function openWorkspace(): Promise<void> {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const startedAt = Date.now()
  let notice: MessageHandler | undefined
  try {
    // Permissions that couldn't be loaded are asked for again only by force.
    for (let force = false; ; force = permissions.loadError !== '') {
      try {
        await Promise.all([auth.refreshPermissions(force), auth.initializeWorkspace()])
        return
      } catch (error) {
        if (!isUnanswered(error) || Date.now() - startedAt > 60_000) throw error
        notice ??= ElMessage.warning({ message: '暂时连接不上服务器，正在重试…', duration: 0 })
        await new Promise(resolve => setTimeout(resolve, 3000))
      }
    }
  } finally {
    notice?.close()
  }
}

/** Passed by every navigation: keeps each user to the routes of their workspace and permissions. */
export async function routeGuard(to: RouteLocationNormalized): Promise<NavigationGuardReturn> {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  if (!auth.isAuthenticated) return to.meta.public || { name: 'login', query: { redirect: to.fullPath } }

  // Loads the screen's script while the back-end is still asked who may see it.
  loadRouteLocation(to).catch(() => {})
  const { token } = auth
  try {
    await openWorkspace()
  } catch (error) {
    // Another login may have begun meanwhile. It has nothing to do with this failure, and stays.
    if (auth.token === token) auth.clearSession()
    ElMessage.error(errorText(error, '工作区加载失败'))
    return { name: 'login' }
  }

  const home = { name: workspaceHomeRouteName(auth.workspaceType) }
  if (to.name === 'login' || (to.path === '/' && auth.workspaceType === 'FACTORY')) return home
  if (!canAccessWorkspaceRoute(auth.workspaceType, to.meta.workspaceType)) {
    warn('当前账号不能访问该工作区')
    return home
  }
  if (!canAccessPosRoute(to.meta, permissions)) {
    warn('暂无该功能权限')
    // A user without the permission for the home page stays there all the same: there is nowhere else to go.
    return to.name === home.name || home
  }
  return true
}
