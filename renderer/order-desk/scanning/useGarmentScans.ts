import { ElMessage } from 'element-plus'
import { ref } from 'vue'
import { garmentCode } from '../../common/input/garmentCode'
import { useLatest } from '../../common/useLatest'
import { errorText } from '../../common/values/errorText'

interface GarmentScans<Found extends object> {
  /** Looks up a scanned text. Answers with a text of its own if the garment can't be taken. */
  find: (text: string) => Promise<Found | string>
  take: (found: Found) => void
  /** Shown for a failure that says nothing itself. */
  failure: string
}

/** Looks up scanned garments one after the other. The next one can be scanned before the answer about this one. */
export function useGarmentScans<Found extends object>({ find, take, failure }: GarmentScans<Found>) {
  const code = ref('')
  const { loading, latest } = useLatest()
  let last = Promise.resolve()

  async function lookUp(text: string): Promise<void> {
    /** The field may hold the next code by now. Then a refusal has to name its garment. */
    const isInField = () => code.value.trim() === text
    const subject = () => (isInField() ? '' : `${garmentCode(text)}：`)
    try {
      const found = await latest(() => find(text))
      if (!found) return
      if (typeof found === 'string') return void ElMessage.warning(subject() + found)
      take(found)
      if (isInField()) code.value = ''
    } catch (error) {
      ElMessage.error(subject() + errorText(error, failure))
    }
  }

  return { code, loading, scan: (text: string) => void (last = last.then(() => lookUp(text))) }
}
