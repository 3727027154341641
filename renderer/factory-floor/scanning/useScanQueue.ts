import { ElMessage, type MessageHandler } from 'element-plus'
import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { errorText } from '../../common/values/errorText'
import { garmentCode } from '../../common/input/garmentCode'
import { forget as forgetReminder, remind } from '../../common/reminders/remind'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { nameLoss } from '../../common/deeds/useLeaveQuestion'
import { useAuthStore } from '../../core/useAuthStore'

/** What became of a scan. */
export interface ScanOutcome {
  type: 'success' | 'info' | 'warning' | 'error'
  text: string
  /** Told besides, where it says more than the text. */
  message?: string
  /** The garment is still in the worker's hands. Errors always mean that. */
  isRefused?: boolean
}

interface ShownOutcome extends ScanOutcome {
  /** The garment's. */
  code: string
}

/** What is said of a garment that wasn't taken ends with its next scan. */
export const scanOf = (code: string) => `衣物 ${code} 扫码`

/** Messages wait until the sheet is drawn: each lays out the page several times, and the sheet may be long. */
const afterPicture = (act: () => void) => requestAnimationFrame(() => setTimeout(act))

/**
 * The scanner beeps at every code that it reads, and goes on while answers are awaited: codes are judged one after the
 * other, each for what it was scanned for. Those that fail stay listed until they are taken after all, or put aside.
 */
export function useScanQueue(failure: string) {
  const auth = useAuthStore()
  const waiting = ref(0)
  const last = shallowRef<ShownOutcome | null>(null)
  const failed = ref<ShownOutcome[]>([])
  let end = Promise.resolve()
  let message: MessageHandler | undefined
  const isLeft = useIsLeft()
  let unnameLoss = () => {}

  /** Counts the scans without an outcome. They are lost with the login, whichever screen is shown by then. */
  function count(change: 1 | -1): void {
    waiting.value += change
    unnameLoss()
    unnameLoss = waiting.value ? nameLoss(`还有 ${waiting.value} 件衣物等待核验。`) : () => {}
  }

  /** Also what an earlier visit has left. */
  function dismiss(code: string): void {
    forgetReminder(scanOf(code))
    failed.value = failed.value.filter(one => one.code !== code)
  }

  function show(outcome: ShownOutcome): void {
    last.value = outcome
    dismiss(outcome.code)
    const { type, text, code, isRefused = type === 'error' } = outcome
    if (isLeft()) return void (isRefused && remind(`${code}：${text}`, 'error', scanOf(code)))
    if (isRefused) failed.value = [...failed.value, outcome]
    afterPicture(() => {
      if (isLeft() || last.value !== outcome) return
      message?.close()
      message = ElMessage({ type, message: outcome.message ?? (type === 'error' ? `${code}：${text}` : text) })
    })
  }

  /** `judge` answers with nothing where nobody waits for the outcome any more. */
  function add(scanned: string, judge: () => Promise<ScanOutcome | undefined>): void {
    const code = garmentCode(scanned)
    const login = auth.token
    // Whoever signs in next has scanned nothing.
    const tell = (outcome: ScanOutcome) => void (login === auth.token && show({ ...outcome, code }))
    count(1)
    end = end.then(async () => {
      try {
        const outcome = login === auth.token && (await judge())
        if (outcome) tell(outcome)
      } catch (error) {
        tell({ type: 'error', text: errorText(error, failure) })
      } finally {
        count(-1)
      }
    })
  }

  onScopeDispose(() => message?.close())
  return reactive({
    waiting,
    last,
    failed,
    add,
    dismiss,
    /** When every code so far has its outcome. */
    settled: () => end,
    /** For another list: what was said about the former one goes. */
    forget(): void {
      last.value = null
      failed.value = []
    },
  })
}

export type ScanQueue = ReturnType<typeof useScanQueue>
