import { isRefusal } from '../../core/client'

/**
 * For a dialog that makes something new. `find` has to know it from a twin: it is never what was there before the first
 * try, and it holds all that was sent: the very garments, place, level, amount. Something newer, alike or gone is no
 * proof, nor is a look that was refused.
 *
 * A lost answer isn't a refusal: `find` looks whether it is there now, as typed. Pressed again after such a doubt, a
 * refusal too may be about what the first attempt has made. Where `find` can't tell all that was typed, `sent` does:
 * what is there may be an earlier attempt with something else.
 */
export function sureWrite() {
  const unanswered = new Set<string | undefined>()
  return async function write<Result>(
    act: () => Promise<Result>,
    find: () => Promise<Result | undefined>,
    sent?: unknown,
  ): Promise<Result> {
    try {
      return await act()
    } catch (error) {
      const content = JSON.stringify(sent)
      if (!isRefusal(error)) unanswered.add(content)
      const isKnown = unanswered.size === 1 && unanswered.has(content)
      const found = isKnown ? await find().catch(() => undefined) : undefined
      if (found === undefined) throw error
      return found
    }
  }
}
