import { computed, reactive, watch } from 'vue'
import { getCurrentUser } from '../api/account'
import { useLoaded } from '../common/useLoaded'
import { useAuthStore } from '../core/useAuthStore'

/** Whether the user owns the chain of stores. Nobody asks as long as it makes no difference. */
export function useChainOwner(matters: () => boolean) {
  const auth = useAuthStore()
  const user = useLoaded(getCurrentUser, '请检查网络连接')
  watch(
    [() => auth.siteId, () => auth.capabilityVersion, matters],
    () => {
      user.clear()
      if (auth.capabilityVersion === 'CHAIN' && matters()) void user.load()
    },
    { immediate: true },
  )
  return reactive({
    isOwner: computed(() => Number(user.data?.is_admin) === 1),
    confirming: computed(() => user.loading),
    failure: computed(() => user.failure),
  })
}
