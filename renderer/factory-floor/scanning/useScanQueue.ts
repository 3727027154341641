import { ElMessage, type MessageHandler } from 'element-plus'
import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { errorText } from '../../common/values/errorText'
import { garmentCode } from '../../common/input/garmentCode'
import { forget as forgetReminder, remind } from '../../common/reminders/remind'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { nameLoss } from '../../common/deeds/useLeaveQuestion'
import { useAuthStore } from '../../core/useAuthStore'

/** The outcome of a scan. */
export interface ScanOutcome {
  type: 'success' | 'info' | 'warning' | 'error'
  text: string
  /** Text of the message that pops up, if it says more than `text`. */
  message?: string
  /** The garment is still in the worker's hands. Errors always mean that. */
  isRefused?: boolean
}

interface ShownOutcome extends ScanOutcome {
  /** The garment's. */
  code: string
}

/** Subject of the reminder that a garment wasn't taken; the garment's next scan ends it. */
export const scanOf = (code: string) => `衣物 ${code} 扫码`

/** Messages wait until the garment list is drawn: each one makes the browser lay out the page several times. */
const afterPicture = (act: () => void) => requestAnimationFrame(() => setTimeout(act))

/**
 * Takes scans while earlier ones still wait for their answers, since the scanner beeps at every code and the worker
 * goes on. The codes are judged one after the other, each for the list it was scanned for. Failed scans stay listed
 * until the garment is taken after all, the worker dismisses them, or a new list begins.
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

  /** Counts the scans without an outcome. Signing out would lose them, so the user is warned of it on every screen. */
  function count(change: 1 | -1): void {
    waiting.value += change
    unnameLoss()
    unnameLoss = waiting.value ? nameLoss(`还有 ${waiting.value} 件衣物等待核验。`) : () => {}
  }

  /** Ends what was said about a garment, also the reminder that an earlier visit to the screen has left. */
  function dismiss(code: string): void {
    forgetReminder(scanOf(code))
    failed.value = failed.value.filter(one => one.code !== code)
  }

  function show(outcome: ShownOutcome): void {
    last.value = outcome
    dismiss(outcome.code)
    const { type, text, code, isRefused = type === 'error' } = outcome
    if (isLeft())
      return void (isRefused && remind(`${code}：${text}`, { type: 'error', about: scanOf(code), number: code }))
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
    // Scans end with their login: those that still wait aren't judged, and the next user isn't told about any.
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
    /** Resolves when every scan so far has its outcome. */
    settled: () => end,
    /**
     * Waits until every scan so far has its outcome, and tells whether none has failed meanwhile. One that has must be
     * seen first: its garment lies in the pile, but isn't on the list.
     */
    async allTaken(): Promise<boolean> {
      const toldBefore = failed.value
      await end
      const missed = failed.value.findLast(one => !toldBefore.includes(one))
      // A later scan that went well has taken its place on the screen.
      if (missed && missed.code !== last.value?.code) show(missed)
      return !missed
    },
    /** Called for a new list: what was said about the former one goes. */
    forget(): void {
      last.value = null
      failed.value = []
    },
  })
}

export type ScanQueue = ReturnType<typeof useScanQueue>
