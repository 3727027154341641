// Calendar days as the back-end writes them, 2026-01-15. Business goes by China's days, wherever the computer stands.

const hour = 3_600_000

export const todayChina = (now = new Date()) => new Date(now.getTime() + 8 * hour).toISOString().slice(0, 10)

export const shiftDay = (day: string, by: number) =>
  new Date(Date.parse(day) + by * 24 * hour).toISOString().slice(0, 10)

/** How many days there are from the first to the last, both counted. */
export const countDays = (first: string, last: string) => (Date.parse(last) - Date.parse(first)) / (24 * hour) + 1

/** From the first day to the last. */
export type Period = [first: string, last: string]

/** Today and the days before it, `count` days in all. */
export const lastDays = (count: number): Period => [shiftDay(todayChina(), 1 - count), todayChina()]

export const thisMonth = (): Period => [`${todayChina().slice(0, 8)}01`, todayChina()]
