import { ref, type Ref } from 'vue'
import { getCurrentUser, getPosMobileBindingStatus, type MobileBinding, type UserInfo } from '../../api/account'
import { errorText } from '../../common/errorText'
import { useAuthStore } from '../../core/useAuthStore'

/** The user as the back-end has them now; the store's name and role are read again along with them. */
export function useProfile(visible: Ref<boolean>) {
  const auth = useAuthStore()
  const loading = ref(false)
  const loadError = ref('')
  const profile = ref<UserInfo | null>(null)
  const mobileStatus = ref<MobileBinding | null>(null)

  async function loadProfile(): Promise<void> {
    if (loading.value) return
    loading.value = true
    loadError.value = ''
    const inStore = auth.workspaceType !== 'FACTORY'
    try {
      const [user, binding] = await Promise.all([
        getCurrentUser(),
        inStore ? getPosMobileBindingStatus() : null,
        inStore && auth.refreshStores(),
      ])
      if (!visible.value) return
      profile.value = user
      mobileStatus.value = binding
    } catch (error) {
      profile.value = null
      loadError.value = errorText(error, '账号信息加载失败，请重试')
    } finally {
      loading.value = false
    }
  }

  return { loading, loadError, profile, mobileStatus, loadProfile }
}
