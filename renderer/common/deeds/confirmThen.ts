import { ElMessageBox } from 'element-plus'
import { watch, type VNode } from 'vue'
import { useAuthStore } from '../../core/useAuthStore'
import { carryOut, type Deed } from './carryOut'

export interface Question {
  title: string
  text: string | VNode
  /** The buttons' texts, where "确定" and "取消" don't say enough. */
  yes?: string
  no?: string
  /** The deed can't be undone: its button is red, and Enter alone doesn't press it. */
  danger?: boolean
  /**
   * Asks whether to leave the screen. It stays open when the address changes: after "back" that has already happened.
   */
  aboutLeaving?: boolean
  /** Closes the question with a no when what it is about has ended. */
  until?: AbortSignal
}

/** Only the button `yes` is a yes. Closing the box in any other way is a no, and so is the end of the login. */
export const confirmed = async ({ title, text, until, aboutLeaving, ...look }: Question): Promise<boolean> =>
  !!(await answerOf(
    ElMessageBox.confirm(text, title, {
      type: 'warning',
      confirmButtonText: look.yes,
      cancelButtonText: look.no,
      confirmButtonType: look.danger ? 'danger' : 'primary',
      autofocus: !look.danger,
      closeOnHashChange: !aboutLeaving,
    }),
    { until, aboutLeaving },
  ))

/** The answer to an open message box, or null if it is closed in any other way or the login ends. */
export function answerOf<Answer>(
  box: Promise<Answer>,
  { until, aboutLeaving }: Pick<Question, 'until' | 'aboutLeaving'> = {},
): Promise<Answer | null> {
  const auth = useAuthStore()
  const answered = new AbortController()
  const { signal } = answered
  return new Promise<Answer | null>(answer => {
    // A box that is closed from outside never answers by itself.
    const none = () => answer(null)
    const close = () => {
      ElMessageBox.close()
      none()
    }
    const stopWatching = watch(() => auth.token, close, { once: true })
    signal.addEventListener('abort', stopWatching)
    until?.addEventListener('abort', close, { signal })
    // The box closes without an answer when the address changes. If the user stays, the screen would wait for ever.
    if (!aboutLeaving) addEventListener('hashchange', none, { signal })
    box.then(answer, none)
  }).finally(() => answered.abort())
}

/** Asks, then carries it out. True when it was done. */
export async function confirmThen<Result>(deed: Question & Deed<Result>): Promise<boolean> {
  return !deed.busy?.value && (await confirmed(deed)) && carryOut(deed)
}
