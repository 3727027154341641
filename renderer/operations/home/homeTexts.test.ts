import { expect, test } from 'vitest'
import type { ServiceAccountOverview } from '../../api/serviceAccount'
import { againstYesterday, orderServices, serviceFigures } from './homeTexts'

test.each([
  [0, 0, '持平', 'neutral'],
  [3, 0, '昨日同期无可比数据', 'neutral'],
  [5, -2, '昨日同期无可比数据', 'neutral'],
  [5, 4, '↑ 25.0%', 'rising'],
  [6, 8, '↓ 25.0%', 'falling'],
  [7, 7, '持平', 'neutral'],
  [100_000, 99_999, '↑ 0.0%', 'rising'],
])('%d after %d: %s', (current, previous, text, tone) =>
  expect(againstYesterday(current, previous)).toEqual({ text, tone }),
)

test.each([
  [['衬衫', '', '西裤', '大衣'], '衬衫、西裤等'],
  [['衬衫', '西裤'], '衬衫、西裤'],
  [['', ''], '2 件衣物'],
])('garments %j are named %s', (names, text) => {
  const items = names.map(service_name => ({ service_name }))
  expect(orderServices({ items, item_count: names.length } as Parameters<typeof orderServices>[0])).toBe(text)
})

const overview = (month_expenses?: Record<string, string | null>) =>
  ({ account: { available_balance: '1200.5' }, month_expenses }) as ServiceAccountOverview

test.each([
  [undefined, ['—', '—'], ['短信超额费 —']],
  [overview(), ['¥1200.50', '¥0.00'], ['短信超额费 ¥0.00']],
  [
    overview({ ORDER_OVERAGE: '0.10', SMS_OVERAGE: '0.2040', LATER_KIND: '1', NONE: null }),
    ['¥1200.50', '¥1.30'],
    ['技术服务费（历史） ¥0.10', '短信超额费 ¥0.20'],
  ],
])('the service account %j', (known, figures, lines) => {
  const { balance, monthSpend, expenses } = serviceFigures(known)
  expect([balance, monthSpend]).toEqual(figures)
  expect(expenses.map(({ label, amount }) => `${label} ${amount}`)).toEqual(lines)
})
