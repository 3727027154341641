import { afterEach, expect, test, vi } from 'vitest'
import { countDays, shiftDay, todayChina } from './days'

afterEach(() => vi.useRealTimers())

test.each([
  ['2026-03-04T15:59:59Z', '2026-03-04'],
  ['2026-03-04T16:00:00Z', '2026-03-05'],
  ['2026-12-31T20:00:00Z', '2027-01-01'],
])('at %s it is %s in China', (time, day) => {
  vi.useFakeTimers({ now: new Date(time) })
  expect(todayChina()).toBe(day)
})

test.each([
  ['2026-03-01', -1, '2026-02-28'],
  ['2028-02-28', 1, '2028-02-29'],
  ['2026-03-28', 3, '2026-03-31'],
])('%s and %i days are %s', (day, by, other) => {
  expect(shiftDay(day, by)).toBe(other)
  expect(countDays(...([day, other].sort() as [string, string]))).toBe(Math.abs(by) + 1)
})
