import { ElMessage } from 'element-plus'
import type { Ref } from 'vue'
import { isRefusal } from '../../core/client'
import { errorText } from '../values/errorText'
import { openLayers } from '../input/openLayers'
import { forget, remind, sayAfterRestart } from '../reminders/remind'

export interface Deed<Result> {
  /** After a question, it must use what was noted before: the selection may have changed meanwhile. */
  act: () => Promise<Result>
  /** If the user is in another dialog by then, `name` is put before it, unless it has the `number`. */
  done?: string | ((result: Result) => string)
  /** Shown for a failure that says nothing itself. */
  failure: string
  /** Names the deed and its record. Its reminder begins with this name, and the next deed of the same name ends it. */
  name: string
  /** The number of the order or garment as it stands in `name`. Reminders that differ only in it share a line. */
  number?: string
  /** Shows a failure in the dialog itself. Without this, a refusal is shown as a message. */
  show?: (text: string) => unknown
  /** What the user should do when no answer came. */
  advice?: string
  /** True while the deed is carried out. No other deed with the same `busy` begins meanwhile. */
  busy?: Ref<boolean>
  /** Reads the data again: after a success, when no answer tells whether it was done, and if it is refused after that. */
  reload?: () => unknown
}

/** The names of deeds whose last try got no answer, and may have been carried out. */
const inDoubt = new Set<string>()

/** Acts, tells how it went and reloads. True when it was done. */
export async function carryOut<Result>(deed: Deed<Result>): Promise<boolean> {
  const { act, done, failure, name, number, show, advice = '', busy, reload } = deed
  if (busy?.value) return false
  const isLeft = leaving()
  if (busy) busy.value = true
  forget(name)
  const wasInDoubt = inDoubt.delete(name)
  const noAnswer = '没有收到答复，请核对后再试'
  const answered = sayAfterRestart(`${name}：${noAnswer}`, { type: 'error', about: name, number })
  try {
    const result = await act()
    const message = typeof done === 'function' ? done(result) : done
    // In another dialog "已保存" would seem to be about the record there, whose changes aren't saved yet.
    const isUnclear = isLeft() && openLayers().length > 0 && !message?.includes(number ?? name)
    if (message) ElMessage.success(isUnclear ? `${name}：${message}` : message)
  } catch (error) {
    if (isRefusal(error)) {
      const text = errorText(error, failure)
      // A refusal says nothing about the try before. Perhaps it comes just because that one was carried out.
      const doubt = wasInDoubt ? `；上次${noAnswer}` : ''
      // A user who has left believes that it was done, so they are reminded.
      if (isLeft()) remind(`${name}：${text}${doubt}`, { type: 'error', about: name, number })
      else (show ?? ElMessage.error)(text)
      if (wasInDoubt) await reload?.()
      return false
    }
    inDoubt.add(name)
    const doubt = errorText(error, noAnswer) + advice
    show?.(doubt)
    remind(`${name}：${doubt}`, { type: 'error', about: name, number })
    await reload?.()
    return false
  } finally {
    answered()
    if (busy) busy.value = false
  }
  await reload?.()
  return true
}

/** Returns a function that tells whether the dialog that is open now was closed since, or the screen left. */
function leaving(): () => boolean {
  const { hash } = location
  const dialog = openLayers().at(-1)
  return () => location.hash !== hash || (dialog !== undefined && !openLayers().includes(dialog))
}
