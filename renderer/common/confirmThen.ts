import { ElMessageBox } from 'element-plus'
import { watch } from 'vue'
import { useAuthStore } from '../core/useAuthStore'
import { carryOut, type Deed } from './carryOut'

export interface Question {
  title: string
  text: string
  /** The buttons' texts, where "确定" and "取消" don't say enough. */
  yes?: string
  no?: string
  /** The first button can't be undone: it is red, and Enter alone doesn't press it. */
  danger?: boolean
  /** Stays when the address changes, as it has when the way back is in question. */
  aboutLeaving?: boolean
}

/** Closing the box in any way but the first button is a no, and so is the end of the login. */
export const confirmed = async ({ title, text, yes, no, danger, aboutLeaving }: Question): Promise<boolean> =>
  !!(await answerOf(
    ElMessageBox.confirm(text, title, {
      type: 'warning',
      confirmButtonText: yes,
      cancelButtonText: no,
      confirmButtonType: danger ? 'danger' : 'primary',
      autofocus: !danger,
      closeOnHashChange: !aboutLeaving,
    }),
  ))

/** What an open message box is answered with; nothing when it is closed in any other way, or the login ends. */
export function answerOf<Answer>(box: Promise<Answer>): Promise<Answer | null> {
  const auth = useAuthStore()
  return new Promise(answer => {
    // A box that is closed from outside never answers by itself.
    const stopWatching = watch(
      () => auth.token,
      () => {
        ElMessageBox.close()
        answer(null)
      },
      { once: true },
    )
    box.then(answer, () => answer(null)).finally(stopWatching)
  })
}

/** Asks, then carries it out. True when it was done. */
export async function confirmThen<Result>(deed: Question & Deed<Result>): Promise<boolean> {
  return !deed.busy?.value && (await confirmed(deed)) && carryOut(deed)
}
