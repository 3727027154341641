import { computed, reactive, watch } from 'vue'
import { getCurrentUser } from '../api/account'
import { useLoaded } from '../common/useLoaded'
import { useAuthStore } from '../core/useAuthStore'

/** Whether the user owns the chain. It is read only while `matters` returns true. */
export function useChainOwner(matters: () => boolean) {
  const auth = useAuthStore()
  const owns = useLoaded(async () => Number((await getCurrentUser())?.is_admin) === 1, '请检查网络连接')
  const isAsked = computed(() => auth.capabilityVersion === 'CHAIN' && matters())
  watch(
    [() => auth.siteId, isAsked],
    () => {
      owns.clear()
      if (isAsked.value) void owns.load()
    },
    { immediate: true },
  )
  return reactive({
    isOwner: computed(() => owns.data === true),
    // Not `loading`, which ends a moment before the answer is there: in between, the owner would be refused.
    confirming: computed(() => isAsked.value && owns.data === undefined && !owns.failure),
    failure: computed(() => owns.failure),
  })
}
