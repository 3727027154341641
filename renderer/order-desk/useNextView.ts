import { ElMessage } from 'element-plus'
import { computed, ref, watch, type WatchSource } from 'vue'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'

/**
 * Reads what a pressed button is to show. The answer is dropped, and a failure isn't told, if the clerk has turned to
 * another order, tab, dialog or search meanwhile: `whereabouts` changes then.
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
    /** Drops what is being read. Called before a question, so that nothing opens over it. */
    turnAway: drop,
    /** The key of what is being read, by which the pressed button shows that it is busy. */
    fetching: computed(() => (loading.value ? asked.value : '')),
  }
}
