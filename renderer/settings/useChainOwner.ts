import { ref, watch } from 'vue'
import { getCurrentUser } from '../api/account'
import { errorText } from '../common/errorText'
import { useLatest } from '../common/useLatest'
import { useAuthStore } from '../core/useAuthStore'

/** Whether the user owns the chain of stores. Nobody asks as long as it makes no difference. */
export function useChainOwner(matters: () => boolean) {
  const auth = useAuthStore()
  const ownsChain = ref(false)
  const ownerError = ref('')
  const { loading: confirming, latest, drop } = useLatest()

  async function askForOwner(): Promise<void> {
    drop()
    ownsChain.value = false
    ownerError.value = ''
    if (auth.capabilityVersion !== 'CHAIN' || !matters()) return
    try {
      const user = await latest(getCurrentUser)
      if (user) ownsChain.value = Number(user.is_admin) === 1
    } catch (error) {
      ownerError.value = errorText(error, '请检查网络连接')
    }
  }
  watch([() => auth.siteId, () => auth.capabilityVersion, matters], askForOwner, { immediate: true })

  return { ownsChain, ownerError, confirming }
}
