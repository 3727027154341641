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
}

/** Closing the box in any way but the first button is a no, and so is the end of the login. */
export function confirmed({ title, text, yes, no, danger }: Question): Promise<boolean> {
  const auth = useAuthStore()
  return new Promise(answer => {
    // A box that is closed from outside never answers by itself.
    const stopWatching = watch(
      () => auth.token,
      () => {
        ElMessageBox.close()
        answer(false)
      },
      { once: true },
    )
    ElMessageBox.confirm(text, title, {
      type: 'warning',
      confirmButtonText: yes,
      cancelButtonText: no,
      confirmButtonType: danger ? 'danger' : 'primary',
      autofocus: !danger,
    })
      .then(
        () => answer(true),
        () => answer(false),
      )
      .finally(stopWatching)
  })
}

/** Asks, then carries it out. True when it was done. */
export async function confirmThen<Result>(deed: Question & Deed<Result>): Promise<boolean> {
  return !deed.busy?.value && (await confirmed(deed)) && carryOut(deed)
}
