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
  /** The first button can't be undone: it is red, and Enter alone doesn't press it. */
  danger?: boolean
  /** Stays when the address changes, as it has when the way back is in question. */
  aboutLeaving?: boolean
  /** The question goes, with a no, when what it is about has ended. */
  until?: AbortSignal
}

/** Closing the box in any way but the first button is a no, and so is the end of the login. */
export const confirmed = async ({ title, text, until, ...look }: Question): Promise<boolean> =>
  !!(await answerOf(
    ElMessageBox.confirm(text, title, {
      type: 'warning',
      confirmButtonText: look.yes,
      cancelButtonText: look.no,
      confirmButtonType: look.danger ? 'danger' : 'primary',
      autofocus: !look.danger,
      closeOnHashChange: !look.aboutLeaving,
    }),
    until,
  ))

/** What an open message box is answered with; nothing when it is closed in any other way, or the login ends. */
export function answerOf<Answer>(box: Promise<Answer>, until?: AbortSignal): Promise<Answer | null> {
  const auth = useAuthStore()
  return new Promise(answer => {
    // A box that is closed from outside never answers by itself.
    const close = () => {
      ElMessageBox.close()
      answer(null)
    }
    const stopWatching = watch(() => auth.token, close, { once: true })
    until?.addEventListener('abort', close, { once: true })
    box
      .then(answer, () => answer(null))
      .finally(() => {
        stopWatching()
        until?.removeEventListener('abort', close)
      })
  })
}

/** Asks, then carries it out. True when it was done. */
export async function confirmThen<Result>(deed: Question & Deed<Result>): Promise<boolean> {
  return !deed.busy?.value && (await confirmed(deed)) && carryOut(deed)
}
