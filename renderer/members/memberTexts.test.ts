import { expect, test } from 'vitest'
import { couponText, memberTime } from './memberTexts'

const instant = new Date(2026, 2, 5, 14, 5).getTime()

test.each<[Parameters<typeof memberTime>[0], string]>([
  [instant / 1000, '2026-03-05 14:05'],
  [instant, '2026-03-05 14:05'],
  [String(instant / 1000), '2026-03-05 14:05'],
  ['2026-03-05 14:05:00', '2026-03-05 14:05'],
  [0, '—'],
  ['0', '—'],
  [undefined, '—'],
  ['不详', '—'],
])('the time %o reads %s', (time, text) => expect(memberTime(time)).toBe(text))

test('a coupon’s text begins with the amount from which it applies', () => {
  const rule = { coupon_type: 'PERCENT', coupon_value: '85.00' }
  expect(couponText({ ...rule, threshold_amount: '100.00' })).toBe('满 ¥100.00 8.5折')
  expect(couponText({ ...rule, threshold_amount: '0.00' })).toBe('8.5折')
})
