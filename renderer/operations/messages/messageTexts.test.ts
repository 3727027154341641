import { expect, test } from 'vitest'
import type { PresentedMessage } from '../../core/presentMessage'
import { categoryOf, groupByDay } from './messageTexts'

test('messages are grouped by day, and each day occurs once', () => {
  const now = new Date(2024, 2, 1, 9)
  const at = (...date: [number, number, number, number]) => ({ send_time: new Date(...date).getTime() / 1000 })
  const sent = [
    at(2024, 2, 1, 8),
    at(2024, 1, 29, 23),
    at(2024, 2, 1, 0),
    at(2024, 1, 5, 12),
    { send_time: 0 },
  ] as PresentedMessage[]
  const labels = groupByDay(sent, now).map(({ label }) => label)
  expect(labels).toEqual(['今天（2 条）', '昨天（1 条）', '2024年2月5日（1 条）', '—（1 条）'])
})

test.each([
  ['order', 'ORDER'],
  ['all', 'all'],
  ['elsewhere', 'all'],
  [undefined, 'all'],
])('the address’s category %j opens %s', (query, key) => expect(categoryOf(query)).toBe(key))
