// An answer may get lost although the write was carried out. These functions then look it up: `find` returns what the
// write has made or changed, or undefined if it wasn't carried out, and then the failure stands. `find` must not be
// misled by a twin: what was there before the first try isn't the write's work, nor is what differs from what was sent.
import { isRefusal } from '../../core/client'
import { errorText } from '../values/errorText'

type Act<Result> = () => Promise<Result>
type Find<Result> = () => Promise<Result | undefined>

/** For a single try. Looks only when no answer came. */
export const actOrFind = <Result>(act: Act<Result>, find: Find<Result>): Promise<Result> => repeatableWrite()(act, find)

/**
 * For a dialog whose button can be pressed again. After a try without an answer, refusals are looked into as well:
 * "已存在" may be about what that try has made.
 *
 * Where `find` can't compare everything that was typed, pass that as `sent`. It then looks only if every try without an
 * answer has sent the same: otherwise nobody could tell which of them has made what is there.
 */
export function repeatableWrite() {
  const unanswered = new Set<string | undefined>()
  return async function write<Result>(act: Act<Result>, find: Find<Result>, sent?: unknown): Promise<Result> {
    try {
      return await act()
    } catch (error) {
      const content = JSON.stringify(sent)
      if (!isRefusal(error)) unanswered.add(content)
      const mayBeDone = unanswered.size === 1 && unanswered.has(content)
      const found = mayBeDone ? await find().catch(() => undefined) : undefined
      if (found === undefined) throw error
      return found
    }
  }
}

/**
 * Looks after every failure, refusals included. For a change of state that is refused if it was made before: the user
 * then has what they want. If the look fails, too, nobody knows whether it was done. The error is a plain one then,
 * which `isRefusal` doesn't take for a refusal.
 */
export async function byTheBooks<Result>(act: Act<Result>, find: Find<Result>): Promise<Result> {
  try {
    return await act()
  } catch (error) {
    const found = await find().catch(() => Promise.reject(new Error(errorText(error, ''))))
    if (found === undefined) throw error
    return found
  }
}
