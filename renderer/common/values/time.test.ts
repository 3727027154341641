import { expect, test } from 'vitest'
import { dateOnly, dateTime, dayStamp, secondsOfDays, shortDateTime, stamp, stampWithSeconds } from './time'

test('writes Unix seconds as people read them, midnight as hour 00', () => {
  const midnight = Date.UTC(2026, 2, 4, 16, 0, 9) / 1000
  const forms = [dateTime, dateOnly, shortDateTime, stamp, stampWithSeconds, dayStamp]
  expect(forms.map(write => write(midnight, 'china'))).toEqual([
    '2026/3/5 00:00:09',
    '2026/3/5',
    '03/05 00:00',
    '2026-03-05 00:00',
    '2026-03-05 00:00:09',
    '2026-03-05',
  ])
  expect([0, null, undefined, Number.NaN].map(none => dateTime(none))).toEqual(['—', '—', '—', '—'])
})

test('a range of days runs to the last second', () => {
  const day = new Date(2026, 2, 5, 9, 30)
  const [first, last] = secondsOfDays([day, day])
  expect([stampWithSeconds(first), stampWithSeconds(last)]).toEqual(['2026-03-05 00:00:00', '2026-03-05 23:59:59'])
})
