import { ElMessage } from 'element-plus'
import { useRouter } from 'vue-router'
import { confirmed } from '../../common/deeds/confirmThen'
import { errorText } from '../../common/values/errorText'
import { useAuthStore } from '../../core/useAuthStore'
import { useMessageStore } from '../../core/useMessageStore'

export function useAccountCommands() {
  const auth = useAuthStore()
  const messages = useMessageStore()
  const router = useRouter()

  /** Reads again what is otherwise read only at a login: the site, the permissions, and the stores or factories. */
  async function refreshSite(): Promise<void> {
    try {
      await auth.refreshSite()
      const hasPermissions = await auth.refreshPermissions(true)
      await auth.initializeWorkspace(true)
      if (hasPermissions) ElMessage.success('站点、工作区和权限信息已刷新')
      else ElMessage.warning('站点和工作区信息已刷新，但权限信息加载失败')
    } catch (error) {
      ElMessage.error(errorText(error, '站点信息刷新失败，请稍后重试'))
    }
  }

  async function logout(): Promise<void> {
    const lost = globalThis.lostByLeaving ?? ''
    const text = `${lost}确认退出当前登录吗？`
    if (!(await confirmed({ title: '退出登录', text, yes: '退出', no: '取消', danger: lost !== '' }))) return
    // Doesn't wait: on this computer the login is over, whatever the back-end answers.
    auth.logout().catch(() => {})
    messages.reset()
    await router.replace({ name: 'login' })
  }

  return { refreshSite, logout }
}
