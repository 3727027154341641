import { expect, test } from 'vitest'
import { shiftDay } from '../../common/values/days'
import { againstPeriodBefore, groupDays, rangeError } from './reportRules'

const today = '2026-06-30'

test.each([
  [null, '请选择开始和结束日期。'],
  [['2026-06-02', '2026-06-01'], '日期范围无效。'],
  [['2026-6-1', '2026-06-02'], '日期范围无效。'],
  [[shiftDay(today, -89), today], ''],
  [[shiftDay(today, -90), today], '一次最多查询 90 天，请缩短日期范围。'],
  [['2026-06-30', '2026-07-01'], '结束日期不能晚于今天。'],
] as [[string, string] | null, string][])('days %j: %s', (range, text) => expect(rangeError(range, today)).toBe(text))

test.each([
  [0, 0, '持平', 'neutral'],
  [5, 0, '上期无数据', 'neutral'],
  [-25, -50, '↑ 50.0%', 'rising'],
  [3, 4, '↓ 25.0%', 'falling'],
  [4, 4, '— 0.0%', 'neutral'],
])('%d after %d: %s', (current, previous, text, tone) =>
  expect(againstPeriodBefore(current, previous)).toEqual({ text, tone }),
)

test.each([
  [1, [1]],
  [10, Array(10).fill(1)],
  [11, [...Array(9).fill(1), 2]],
  [31, [...Array(9).fill(3), 4]],
])('%i days are drawn as groups of %j', (count, sizes) => {
  const days = Array.from({ length: count }, (_, at) => ({ date: shiftDay('2026-01-01', at), previous_date: '' }))
  const groups = groupDays(days)
  expect(groups.map(group => group.days.length)).toEqual(sizes)
  const last = groups.at(-1)
  expect([last?.label, last?.range]).toEqual(
    sizes.at(-1) === 1
      ? [days.at(-1)?.date.slice(5), days.at(-1)?.date]
      : [last?.days[0]?.date.slice(5), `${last?.days[0]?.date} ～ ${days.at(-1)?.date}`],
  )
})
