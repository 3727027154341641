import { isRefusal } from '../core/client'

/**
 * For a dialog that makes something new. A lost answer isn't a refusal: `find` looks whether it is there now, as typed.
 * Pressed again after such a doubt, a refusal too may be about what the first attempt has made.
 */
export function sureWrite() {
  let isInDoubt = false
  return async function write<Result>(
    act: () => Promise<Result>,
    find: () => Promise<Result | undefined>,
  ): Promise<Result> {
    try {
      return await act()
    } catch (error) {
      if (isRefusal(error) && !isInDoubt) throw error
      isInDoubt = true
      const found = await find().catch(() => undefined)
      if (found === undefined) throw error
      return found
    }
  }
}
