import { ElMessage } from 'element-plus'
import { computed, ref, watch, type WatchSource } from 'vue'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'

/**
 * Reads what the clerk wants to see next. It counts, and so does its failure, only if they haven't turned to another
 * order, tab, dialog or search meanwhile: `whereabouts` tells.
 */
export function useNextView(whereabouts: WatchSource[]) {
  const { loading, latest, drop } = useLatest()
  const asked = ref('')
  watch(whereabouts, drop, { flush: 'sync' })

  async function fetchFor<T>(key: string, request: () => Promise<T>, failure: string): Promise<T | undefined> {
    asked.value = key
    try {
      return await latest(request)
    } catch (error) {
      ElMessage.error(errorText(error, failure))
    }
  }

  return {
    fetchFor,
    /** For a question that is asked over it: nothing may come between the clerk and its answer. */
    turnAway: drop,
    /** The key of what is being read: it marks the button that asked. */
    fetching: computed(() => (loading.value ? asked.value : '')),
  }
}
