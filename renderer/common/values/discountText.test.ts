import { expect, test } from 'vitest'
import { couponRuleText, formatMemberDiscount } from './discountText'

test.each([
  [100, '无折扣'],
  ['100.00', '无折扣'],
  [85, '8.5折'],
  [90, '9折'],
  ['88.88', '8.888折'],
  [0, '0折'],
  [undefined, '—'],
  ['', '—'],
  ['x', '—'],
])('a member who pays %s percent: %s', (percent, text) => expect(formatMemberDiscount(percent)).toBe(text))

test.each([
  ['PERCENT', '87.5', '8.75折'],
  ['PERCENT', 80, '8折'],
  ['FIXED_PRICE', '19.9', '固定价 ¥19.90'],
  ['AMOUNT', 10, '减 ¥10.00'],
])('a coupon %s %s: %s', (coupon_type, coupon_value, text) => {
  expect(couponRuleText({ coupon_type, coupon_value })).toBe(text)
})
