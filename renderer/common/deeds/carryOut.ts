import { ElMessage } from 'element-plus'
import type { Ref } from 'vue'
import { isRefusal } from '../../core/client'
import { errorText } from '../values/errorText'
import { openLayers } from '../input/openLayers'
import { forget, remind, sayAfterRestart } from '../reminders/remind'

export interface Deed<Result> {
  /** Must act on what was noted before: the selection may have changed meanwhile. */
  act: () => Promise<Result>
  done?: string | ((result: Result) => string)
  /** Shown for a failure that says nothing itself. */
  failure: string
  /** The deed and its record: its reminder begins with this, and ends with the next try. Else `failure` names it. */
  name?: string
  /** Shows a failure in the dialog itself, for as long as that is open. */
  show?: (text: string) => unknown
  /** What to do where no answer came. */
  advice?: string
  /** True while this is carried out. Nothing else is begun meanwhile. */
  busy?: Ref<boolean>
  /** Reads again what may have changed: after a success, and after a failure that leaves it open what was done. */
  reload?: () => unknown
}

/** Acts, tells how it went and reloads. True when it was done. */
export async function carryOut<Result>(deed: Deed<Result>): Promise<boolean> {
  const { act, done, failure, name = failure.replace(/失败.*/, '') } = deed
  const { show, advice = '', busy, reload } = deed
  if (busy?.value) return false
  const isLeft = leaving()
  if (busy) busy.value = true
  forget(name)
  const noAnswer = '没有收到答复，请核对后再试'
  const answered = sayAfterRestart(`${name}：${noAnswer}`, name)
  try {
    const result = await act()
    const message = typeof done === 'function' ? done(result) : done
    if (message) ElMessage.success(message)
  } catch (error) {
    if (isRefusal(error)) {
      const text = errorText(error, failure)
      // Whoever has gone on takes it for done.
      if (isLeft()) remind(`${name}：${text}`, 'error', name)
      else (show ?? ElMessage.error)(text)
      return false
    }
    const doubt = errorText(error, noAnswer) + advice
    show?.(doubt)
    remind(`${name}：${doubt}`, 'error', name)
    await reload?.()
    return false
  } finally {
    answered()
    if (busy) busy.value = false
  }
  await reload?.()
  return true
}

/** Tells whether the dialog that is open now has been closed, or the screen left. */
function leaving(): () => boolean {
  const { hash } = location
  const dialog = openLayers().at(-1)
  return () => location.hash !== hash || (dialog !== undefined && !openLayers().includes(dialog))
}
