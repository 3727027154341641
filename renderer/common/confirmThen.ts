import { ElMessage, ElMessageBox } from 'element-plus'
import type { Ref } from 'vue'
import { errorText } from './errorText'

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

export interface Deed<Result> extends Question {
  /** Must act on what was noted before the question: the selection may have changed meanwhile. */
  act: () => Promise<Result>
  done?: string | ((result: Result) => string)
  /** Shown for a failure that says nothing itself. */
  failure: string
  busy?: Ref<boolean>
  reload?: () => unknown
}

/** Asks, acts, tells how it went and reloads. True when it was done. */
export async function confirmThen<Result>(deed: Deed<Result>): Promise<boolean> {
  if (deed.busy?.value || !(await confirmed(deed))) return false
  if (deed.busy) deed.busy.value = true
  try {
    const result = await deed.act()
    const message = typeof deed.done === 'function' ? deed.done(result) : deed.done
    if (message) ElMessage.success(message)
  } catch (error) {
    ElMessage.error(errorText(error, deed.failure))
    return false
  } finally {
    if (deed.busy) deed.busy.value = false
  }
  await deed.reload?.()
  return true
}
