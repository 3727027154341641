// An answer may get lost although the deed was done. All of these look then: `find` answers with what the deed has made
// or changed, or with nothing if it wasn't done, and then the failure stands. It must know the deed from a twin: what was
// there before the first try isn't its work, nor is what differs from what was sent.
import { isRefusal } from '../../core/client'
import { errorText } from '../values/errorText'

type Act<Result> = () => Promise<Result>
type Find<Result> = () => Promise<Result | undefined>

/** Looks when no answer came. */
export const actOrFind = <Result>(act: Act<Result>, find: Find<Result>): Promise<Result> => repeatableWrite()(act, find)

/**
 * For a dialog whose button can be pressed again. After a try without an answer it looks after refusals, too: "已存在"
 * may be said of what that try has made.
 *
 * Where `find` can't compare all that was typed, that is given as `sent`: it looks only if every try without an answer
 * has sent the same. Otherwise nobody could tell which of them has made what is there.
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
 * Looks after each failure. For a state that can be reached only once: whoever asks for it again is refused, though they
 * have what they want. If the look fails, even a refusal leaves it open whether it was done, and isn't told as one.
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
