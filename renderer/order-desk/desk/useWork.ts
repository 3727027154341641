import { ElMessage } from 'element-plus'
import { computed, reactive, ref, watch, type Ref, type WatchSource } from 'vue'
import { errorText } from '../../common/values/errorText'
import { useLatest } from '../../common/useLatest'

/**
 * What is under way: one request for what a pressed button is to show, and one change. The request's answer or failure
 * is dropped if the clerk has turned to another order, tab, dialog or search meanwhile: `whereabouts` changes then.
 */
export function useWork(whereabouts: WatchSource[]) {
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

  const saving = ref(false)
  const batchSaving = ref(false)

  /** Only one change runs at a time, with all that it reads again. What is begun meanwhile is ignored. */
  async function alone(marker: Ref<boolean>, deed: () => Promise<unknown>): Promise<void> {
    if (saving.value || batchSaving.value) return
    marker.value = true
    try {
      await deed()
    } finally {
      marker.value = false
    }
  }

  return reactive({
    fetchFor,
    /** Drops what is being read. Called before a question, so that nothing opens over it. */
    dropFetch: drop,
    /** The key of what is being read, by which the pressed button shows that it is busy. */
    fetching: computed(() => (loading.value ? asked.value : '')),
    saving,
    batchSaving,
    saveAlone: (deed: () => Promise<unknown>) => alone(saving, deed),
    saveBatchAlone: (deed: () => Promise<unknown>) => alone(batchSaving, deed),
  })
}

export type Work = ReturnType<typeof useWork>
