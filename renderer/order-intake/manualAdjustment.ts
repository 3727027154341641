import type { ManualAdjustment } from '../api/orders'
import { formatCents, readCents } from '../common/values/money'
import { basketItemSignature, type BasketItem } from './basket'
import type { BasketTotals } from './pricing'

/** A confirmed price change. One for a single garment holds only while that garment stays as it was. */
export interface AppliedAdjustment extends ManualAdjustment {
  itemKey: number | null
  itemSignature: string
}

export interface AdjustmentForm {
  scope: 'ORDER' | 'ITEM'
  itemIndex: number | null
  targetAmount: string
  reasonCode: string
  remark: string
}

export const manualAdjustmentReasons = [
  { value: 'CUSTOMER_CARE', label: '客户关怀' },
  { value: 'QUALITY_COMPENSATION', label: '品质补偿' },
  { value: 'ROUNDING', label: '抹零' },
  { value: 'MANAGER_APPROVAL', label: '店长特批' },
  { value: 'OTHER', label: '其他' },
]

const highestTargetCents = 999_999_999

const emptyAdjustmentForm = (): AdjustmentForm => ({
  scope: 'ORDER',
  itemIndex: null,
  targetAmount: '',
  reasonCode: '',
  remark: '',
})

/** What a price change has to know of the order. */
export interface AdjustedOrder {
  items: readonly BasketItem[]
  totals: BasketTotals
  hasCoupon: boolean
  applied: AppliedAdjustment | null
}

/** The amount before the form's change; null while no garment is chosen. */
export function adjustmentBaseCents({ scope, itemIndex }: AdjustmentForm, { totals }: AdjustedOrder): number | null {
  if (scope === 'ORDER') return totals.automaticPayableCents
  return itemIndex === null ? null : (totals.itemCents[itemIndex] ?? null)
}

/** The present amount as the new target, ready to be lowered. */
export function withPresentAmount(form: AdjustmentForm, order: AdjustedOrder): AdjustmentForm {
  const base = adjustmentBaseCents(form, order)
  return { ...form, targetAmount: base === null ? '' : formatCents(base) }
}

const filledFrom = (applied: AppliedAdjustment): AdjustmentForm => ({
  scope: applied.scope,
  itemIndex: applied.item_index,
  targetAmount: applied.target_amount,
  reasonCode: applied.reason_code,
  remark: applied.remark,
})

/** The form for an entry of the basket: with its garment, or without one if the clerk has to pick one of several. */
export function formForItem(itemIndex: number | null, order: AdjustedOrder): AdjustmentForm {
  const { applied } = order
  if (applied?.scope === 'ITEM' && applied.item_index === itemIndex) return filledFrom(applied)
  return withPresentAmount({ ...emptyAdjustmentForm(), scope: 'ITEM', itemIndex }, order)
}

/** The form as the button beside the basket opens it: with the present price change, or else for the whole order. */
export const formForOrder = (order: AdjustedOrder): AdjustmentForm =>
  order.applied ? filledFrom(order.applied) : withPresentAmount(emptyAdjustmentForm(), order)

export function adjustmentDiscountCents(form: AdjustmentForm, order: AdjustedOrder): number {
  const target = readCents(form.targetAmount)
  return target === null ? 0 : Math.max(0, (adjustmentBaseCents(form, order) ?? 0) - target)
}

export const replacesAdjustment = ({ scope, itemIndex }: AdjustmentForm, { applied }: AdjustedOrder) =>
  applied !== null && (applied.scope !== scope || (scope === 'ITEM' && applied.item_index !== itemIndex))

/** Why the form can't be confirmed, and the field that it concerns; nothing when it can. */
export function adjustmentComplaint(form: AdjustmentForm, order: AdjustedOrder) {
  const target = readCents(form.targetAmount)
  const base = adjustmentBaseCents(form, order)
  const about = (field: 'amount' | 'reason' | 'remark' | 'garment', text: string) => ({ field, text })
  if (target === null) return about('amount', '请输入正确的改后金额，最多两位小数')
  if (!form.reasonCode) return about('reason', '请选择改价原因')
  if (form.reasonCode === 'OTHER' && !form.remark.trim()) return about('remark', '选择“其他”时请填写原因说明')
  if (base === null) return about('garment', '请选择要改价的衣物')
  if (target >= base) return about('amount', '人工改价只能降低应付金额')
  if (target > highestTargetCents) return about('amount', '改后金额超出支持范围')
  if (form.scope === 'ORDER') {
    const isTooLow = target < order.totals.fixedEntitlementCents
    return isTooLow ? about('amount', '改后整单金额不能低于已使用的预付权益金额') : undefined
  }
  if (order.items[form.itemIndex ?? -1]?.entitlement) return about('garment', '已使用预付权益的衣物不能人工改价')
  return order.hasCoupon ? about('garment', '已选优惠券时仅支持整单改价') : undefined
}

export function appliedAdjustment(form: AdjustmentForm, items: readonly BasketItem[]): AppliedAdjustment {
  const item = form.scope === 'ITEM' ? items[form.itemIndex ?? -1] : undefined
  return {
    scope: form.scope,
    item_index: item ? form.itemIndex : null,
    target_amount: formatCents(readCents(form.targetAmount) ?? 0),
    reason_code: form.reasonCode,
    remark: form.remark.trim(),
    itemKey: item?.key ?? null,
    itemSignature: item ? basketItemSignature(item) : '',
  }
}

/** After the basket has changed, only a price change of a single garment remains, if that garment is still the same. */
export function adjustmentAfterBasketChange(
  applied: AppliedAdjustment,
  items: readonly BasketItem[],
): AppliedAdjustment | null {
  const index = items.findIndex(({ key }) => key === applied.itemKey)
  const item = items[index]
  if (!item || basketItemSignature(item) !== applied.itemSignature) return null
  return { ...applied, item_index: index }
}

/** The change as the order carries it. */
export const sentAdjustment = (applied: AppliedAdjustment): ManualAdjustment => ({
  scope: applied.scope,
  item_index: applied.item_index,
  target_amount: applied.target_amount,
  reason_code: applied.reason_code,
  remark: applied.remark,
})
