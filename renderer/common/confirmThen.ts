import { ElMessageBox } from 'element-plus'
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

/** Closing the box in any way but the first button is a no. */
export function confirmed({ title, text, yes, no, danger }: Question): Promise<boolean> {
  return ElMessageBox.confirm(text, title, {
    type: 'warning',
    confirmButtonText: yes,
    cancelButtonText: no,
    confirmButtonType: danger ? 'danger' : 'primary',
    autofocus: !danger,
  }).then(
    () => true,
    () => false,
  )
}

/** Asks, then carries it out. True when it was done. */
export async function confirmThen<Result>(deed: Question & Deed<Result>): Promise<boolean> {
  return !deed.busy?.value && (await confirmed(deed)) && carryOut(deed)
}
