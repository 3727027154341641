import type { CouponRule } from '../../api/coupons'

/** A percentage that is paid, in tenths as price tags say it: 85 is 8.5, 88.88 is 8.888. */
const tenths = (percent: number) => String(Number((percent / 10).toFixed(3)))

const finite = (value: number | string | null | undefined) =>
  value == null || value === '' || !Number.isFinite(Number(value)) ? null : Number(value)

/** What a member or a level pays of the price: 85 reads 8.5折. */
export function formatMemberDiscount(percent: number | string | null | undefined): string {
  const value = finite(percent)
  if (value === null) return '—'
  return value === 100 ? '无折扣' : `${tenths(value)}折`
}

export function couponRuleText({ coupon_type, coupon_value }: CouponRule): string {
  const value = Number(coupon_value)
  if (coupon_type === 'PERCENT') return `${tenths(value)}折`
  return `${coupon_type === 'FIXED_PRICE' ? '固定价' : '减'} ¥${value.toFixed(2)}`
}
