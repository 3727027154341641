import type { EntitlementRedemption, LaundryOrderDetail, OrderDiscount } from '../../api/orders'
import { formatCents, moneyCents, yuan } from '../../common/values/money'
import { redemptionStatusLabel } from '../../common/values/statusNames'
import { payTypeName } from '../orderTexts'

/** A line in the list of an order's amounts. */
export interface AmountRow {
  /** What kind of amount it is; it stands before the title. */
  tag?: string
  title?: string
  note?: string
  cents: number
  tone?: 'manual' | 'returned'
}

const discountNames: Record<OrderDiscount['discount_type'], string> = {
  MEMBER: '会员优惠',
  COUPON: '优惠券',
  ACTIVITY: '活动优惠',
  MANUAL: '人工改价',
  PROMOTION: '服务优惠',
  OTHER: '其他优惠',
}

/** Groups the entries that have the same key, in the order in which the keys first occur. */
function groupBy<Entry>(entries: readonly Entry[], keyOf: (entry: Entry) => unknown[]): [Entry, ...Entry[]][] {
  const groups = new Map<string, [Entry, ...Entry[]]>()
  for (const entry of entries) {
    const key = keyOf(entry).join(':')
    const group = groups.get(key)
    if (group) group.push(entry)
    else groups.set(key, [entry])
  }
  return [...groups.values()]
}

const total = <Entry>(entries: readonly Entry[], amountOf: (entry: Entry) => string) =>
  entries.reduce((sum, entry) => sum + moneyCents(amountOf(entry)), 0)

/** Whether a card paid for the discount. Then it is shown among the card payments instead. */
const isPaidByCard = ({ discount_type, snapshot_json }: OrderDiscount) =>
  discount_type === 'ACTIVITY' && Number(snapshot_json?.entitlement_id) > 0

export function discountBreakdown({ discounts }: LaundryOrderDetail): AmountRow[] {
  const nameOf = ({ discount_type }: OrderDiscount) => discountNames[discount_type] ?? discountNames.OTHER
  return groupBy(
    discounts.filter(discount => !isPaidByCard(discount)),
    one => [one.discount_type, one.source_id || one.source_code || one.title, one.title || nameOf(one)],
  )
    .map(group => {
      const [first] = group
      const isManual = first.discount_type === 'MANUAL'
      return {
        tag: nameOf(first),
        title: first.title || nameOf(first),
        cents: total(group, ({ discount_amount }) => discount_amount),
        ...(isManual && { note: manualAdjustmentMeta(first), tone: 'manual' as const }),
      }
    })
    .filter(({ cents }) => cents > 0)
}

/** From which amount to which a price was lowered, and why. */
function manualAdjustmentMeta({ snapshot_json, remark }: OrderDiscount): string {
  const { scope, requested_before_amount: before, requested_target_amount: target } = snapshot_json ?? {}
  const reason = snapshot_json?.reason_label || remark
  const note = snapshot_json?.remark
  return [
    scope === 'ITEM' ? '单件改价' : scope === 'ORDER' ? '整单改价' : '人工改价',
    before && target && `¥${yuan(before)} → ¥${yuan(target)}`,
    reason && `原因：${reason}`,
    note && note !== reason && `备注：${note}`,
  ]
    .filter(Boolean)
    .join(' · ')
}

/** By how much the price of one garment was lowered by hand. */
export const itemManualDiscountCents = ({ discounts }: LaundryOrderDetail, itemId: number) =>
  total(
    discounts.filter(one => one.discount_type === 'MANUAL' && Number(one.order_item_id) === itemId),
    ({ discount_amount }) => discount_amount,
  )

export const redemptionActivityName = ({ snapshot_json, redemption_no }: EntitlementRedemption) =>
  snapshot_json?.activity?.activity_name || `卡项 ${snapshot_json?.entitlement_no || redemption_no}`

export function cardPaymentBreakdown({ redemptions }: LaundryOrderDetail): AmountRow[] {
  return groupBy(
    redemptions.filter(({ allocated_amount }) => moneyCents(allocated_amount) > 0),
    one => [one.entitlement_id, one.status, redemptionActivityName(one)],
  ).map(group => {
    const [first] = group
    const uses = group.reduce((sum, { quantity }) => sum + Number(quantity), 0)
    const worth = total(group, ({ original_amount }) => original_amount)
    const isReturned = first.status === 'REVERSED'
    return {
      tag: isReturned ? '卡项退回' : '卡项支付',
      title: redemptionActivityName(first),
      note: `${redemptionStatusLabel(first.status)} ${uses}次${worth ? ` · 本次权益价值 ¥${formatCents(worth)}` : ''}`,
      cents: total(group, ({ allocated_amount }) => allocated_amount),
      ...(isReturned && { tone: 'returned' as const }),
    }
  })
}

const received = ({ payments }: LaundryOrderDetail) =>
  payments.filter(({ status, amount }) => status === 'SUCCESS' && moneyCents(amount) > 0)

export const ordinaryPaymentBreakdown = (order: LaundryOrderDetail): AmountRow[] =>
  groupBy(
    received(order).filter(({ pay_type }) => pay_type !== 'MARKETING_PREPAID'),
    ({ pay_type }) => [pay_type || 'OTHER'],
  ).map(group => ({ tag: `${payTypeName(group[0].pay_type)}支付`, cents: total(group, ({ amount }) => amount) }))

export function paymentMethodSummary(order: LaundryOrderDetail): string {
  const isByCard = order.redemptions.some(
    ({ status, allocated_amount }) => (status === 'LOCKED' || status === 'USED') && moneyCents(allocated_amount) > 0,
  )
  const names = received(order).map(({ pay_type }) => payTypeName(pay_type))
  const card = payTypeName('MARKETING_PREPAID')
  const isCardFirst = isByCard || names.includes(card)
  return [...new Set([...(isCardFirst ? [card] : []), ...names])].join(' + ') || '暂无支付记录'
}
