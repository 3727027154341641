import { expect, test } from 'vitest'
import type { Period } from '../../common/values/days'
import { compareText, methodRows, rangeError, trendBuckets } from './reportRules'

test.each<[Period | null, string]>([
  [['2028-01-01', '2028-03-30'], ''],
  [['2028-01-01', '2028-03-31'], '统计日期需在 1 至 90 天内'],
  [['2028-01-02', '2028-01-01'], '统计日期需在 1 至 90 天内'],
  [['2028-01-01', '2028-01-01'], ''],
  [null, '请选择统计日期范围'],
])('%j: "%s"', (range, text) => expect(rangeError(range)).toBe(text))

test.each([
  [5, 0, '上期无数据', 'neutral'],
  [0, 0, '与上期持平', 'neutral'],
  [0, 10, '较上期 -100.0% ↘', 'falling'],
  [9, 8, '较上期 +12.5% ↗', 'rising'],
  [103, 80, '较上期 +28.8% ↗', 'rising'],
  [8, 8, '较上期 0.0% ', 'neutral'],
  [9996, 10_000, '较上期 -0.0% ↘', 'falling'],
])('%d after %d: %s', (current, previous, text, tone) =>
  expect(compareText({ current, previous })).toEqual({ text, tone }),
)

const day = (at: number) => ({
  date: new Date(Date.UTC(2026, 4, at + 1)).toISOString().slice(0, 10),
  received: 1,
  completed: 0,
  outbound: 2,
})
test.each([
  [14, 14, '05-14', 1],
  [15, 8, '05-15~05-15', 1],
  [90, 12, '07-28~07-29', 2],
])('%d days make %d points, the last one %s', (days, points, label, received) => {
  const buckets = trendBuckets(Array.from({ length: days }, (_, at) => day(at)))
  expect(buckets).toHaveLength(points)
  expect(buckets.at(-1)).toMatchObject({ label, received })
})

test('of six wash methods the last two are one', () => {
  const methods = [5, 4, 3, 2, 1, 1].map((count, at) => ({ name: `法${at}`, count }))
  expect(methodRows(methods).map(({ name, count, share }) => `${name} ${count} ${share}`)).toEqual([
    '法0 5 31.3',
    '法1 4 25.0',
    '法2 3 18.8',
    '法3 2 12.5',
    '其他 2 12.5',
  ])
  expect(methodRows(methods.slice(0, 5))).toHaveLength(5)
})
