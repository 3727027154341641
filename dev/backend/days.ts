import type { State } from './state'

declare module './state' {
  interface State {
    /** How many numbers were given out on a day, by prefix and day. */
    numbersOfDay: Map<string, number>
  }
}

/** The day of a time in Shanghai, wherever the computer is: 20260115 */
export const dayOf = (seconds: number) =>
  new Date((seconds + 8 * 3600) * 1000).toISOString().slice(0, 10).replaceAll('-', '')

/** The last midnight in Shanghai. */
export const startOfDay = (seconds: number) => Math.floor((seconds + 8 * 3600) / 86_400) * 86_400 - 8 * 3600

/** The next number of the day: LD202601150004 after three others. */
export function nextOfDay(state: State, prefix: string, seconds: number): string {
  const today = prefix + dayOf(seconds)
  const next = (state.numbersOfDay.get(today) ?? 0) + 1
  state.numbersOfDay.set(today, next)
  return today + String(next).padStart(4, '0')
}
