import type { MemberCoupon } from '../api/coupons'
import type { Member, MemberCard, MemberLevel } from '../api/members'
import { couponRuleText, formatMemberDiscount } from '../common/values/discountText'
import { moneyCents, yuan } from '../common/values/money'
import { dayStamp, stamp } from '../common/values/time'

export const memberName = ({ nickname }: Member) => nickname || '未设置昵称'
export const memberLine = (member: Member) => `${memberName(member)} · ${member.mobile || '—'}`

export const sexNames: Record<number, string> = { 0: '未知', 1: '男', 2: '女' }

export const levelLabel = ({ level_name, discount_percent }: MemberLevel) =>
  `${level_name}（${formatMemberDiscount(discount_percent)}）`

/** The tone of a level's badge. */
export function levelTone(name: string): 'gold' | 'diamond' | 'silver' {
  if (/VIP|金/.test(name)) return 'gold'
  return name.includes('钻') ? 'diamond' : 'silver'
}

type Time = number | string | null | undefined

/** Members' times come as Unix seconds, as milliseconds or as text. The result is in seconds; 0: no time. */
function seconds(time: Time): number {
  const number = Number(time)
  if (!time || number === 0) return 0
  if (number > 0) return number < 1e12 ? number : number / 1000
  return Date.parse(String(time)) / 1000 || 0
}

export const memberTime = (time: Time) => stamp(seconds(time))
export const memberDay = (time: Time, none = '—') => (seconds(time) ? dayStamp(seconds(time)) : none)

/** What the customer paid for the card. A refund pays it back. */
export const paidForCard = ({ order, total_allocated_amount }: MemberCard) =>
  yuan(order?.paid_amount || total_allocated_amount)

const couponStatusNames: Partial<Record<string, string>> = {
  AVAILABLE: '可使用',
  LOCKED: '已锁定',
  USED: '已使用',
  EXPIRED: '已过期',
  REFUNDED: '已撤销',
  VOID: '已作废',
}
export const couponStatusText = (status: string) => couponStatusNames[status] ?? status

/** The coupon's rule, after the amount from which it applies: 满 ¥100.00 8.5折. */
export function couponText(coupon: Pick<MemberCoupon, 'coupon_type' | 'coupon_value' | 'threshold_amount'>): string {
  const rule = couponRuleText(coupon)
  return moneyCents(coupon.threshold_amount) > 0 ? `满 ¥${yuan(coupon.threshold_amount)} ${rule}` : rule
}
