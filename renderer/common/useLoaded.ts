import { ElMessage } from 'element-plus'
import { reactive, ref, shallowRef } from 'vue'
import { errorText } from './values/errorText'
import { useLatest } from './useLatest'

/**
 * Something that is read from the back-end as a whole. If it is read several times at once, only the newest request
 * counts. `load` also serves the button "重试". `data` stays until the next answer, also after a failure.
 */
export function useLoaded<T>(request: () => Promise<T>, fallback: string) {
  const data = shallowRef<T>()
  const failure = ref('')
  const { loading, latest, drop } = useLatest()

  async function read(fail: (text: string) => void): Promise<void> {
    try {
      const answer = await latest(async () => ({ data: await request() }))
      if (!answer) return
      data.value = answer.data
      failure.value = ''
    } catch (error) {
      fail(errorText(error, fallback))
    }
  }

  const load = () => read(text => (failure.value = text))
  type Warning = string | ((text: string) => string)
  /** Reads again, and only warns of a failure. After a deed, the warning can say what is out of date now. */
  const refresh = (warning?: Warning) =>
    read(text => void ElMessage.warning(typeof warning === 'function' ? warning(text) : (warning ?? text)))

  return reactive({
    data,
    loading,
    failure,
    load,
    refresh,
    /** Loads at first, then refreshes: what is shown stays until there is a newer answer. */
    reload: (warning?: Warning) => (data.value === undefined ? load() : refresh(warning)),
    /** For another record: nothing is shown, and what runs no longer counts. */
    clear(): void {
      drop()
      data.value = undefined
      failure.value = ''
    },
  })
}
