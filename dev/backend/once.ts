import { Refusal } from './frame'
import type { State } from './state'

declare module './state' {
  interface State {
    /** Writes that were carried out, by the number that the client gave them, each with its result. */
    deeds: Map<string, { asked: string; result: unknown }>
  }
}

/**
 * Carries out a write only once for its number. Repeated with the same content, it returns the first result and changes
 * nothing; with other content it is refused. Call it before any check that could turn out differently after
 * the first write.
 */
export function once<Result>(state: State, number: string, asked: unknown, act: () => Result): Result {
  const known = earlier(state, number, asked)
  if (known) return known.result as Result
  const result = act()
  remember(state, number, asked, result)
  return result
}

export function earlier(state: State, number: string, asked: unknown) {
  if (!/^(POS_?|[0-9a-z]{8})?[0-9a-f]{32}$/.test(number)) throw new Refusal('请求编号无效')
  const known = state.deeds.get(number)
  if (known && known.asked !== JSON.stringify(asked)) throw new Refusal('该编号已用于另一笔登记，请核对后重试', 409)
  return known
}

export const remember = (state: State, number: string, asked: unknown, result?: unknown) =>
  void state.deeds.set(number, { asked: JSON.stringify(asked), result })
