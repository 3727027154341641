import type { CatalogExtra } from '../api/catalogue'
import type { EligibleCoupon } from '../api/coupons'
import type { ManualAdjustment } from '../api/orders'
import { moneyCents, percentOfCents, shareCents, sumCents } from '../common/values/money'
import type { BasketGroup, BasketItem } from './basket'

// The price steps, in their order: the catalogue's price already is the member's; a card replaces a garment's price;
// a coupon replaces the whole order's amount by the back-end's quote; a price change by hand comes last.
// All of it is a preview: the back-end prices the order again when it is made.

type Priced = Pick<BasketItem, 'rule' | 'extras' | 'entitlement'>

/** Percentages are taken of the sale price, whatever a card pays for the garment. */
export function extraAmountCents({ price_type, price_value }: CatalogExtra, baseCents: number): number {
  return price_type === 'percent' ? percentOfCents(baseCents, price_value) : moneyCents(price_value)
}

function itemExtraCents({ rule, extras }: Priced): number {
  const base = moneyCents(rule.sale_price)
  return sumCents(extras.map(extra => extraAmountCents(extra, base)))
}

/** What one garment costs. With a card, that is what it takes of the card's value, and what comes on top. */
export function itemTotalCents(item: Priced): number {
  if (!item.entitlement) return moneyCents(item.rule.sale_price) + itemExtraCents(item)
  const covered = moneyCents(item.entitlement.allocated_amount)
  return item.entitlement.include_extra ? covered : covered + itemExtraCents(item)
}

export interface PricedOrder {
  items: readonly BasketItem[]
  coupon: EligibleCoupon | null
  adjustment: ManualAdjustment | null
}

export type BasketTotals = ReturnType<typeof basketTotals>

export function basketTotals({ items, coupon, adjustment }: PricedOrder) {
  const itemCents = items.map(itemTotalCents)
  const withCard = items.filter(item => item.entitlement)
  const subtotalCents = sumCents(
    items.map(item => moneyCents(item.rule.original_price || item.rule.sale_price) + itemExtraCents(item)),
  )
  const automaticPayableCents = coupon ? moneyCents(coupon.payable_amount) : sumCents(itemCents)
  const manualAdjustmentDiscountCents = appliedDiscountCents(adjustment, itemCents, automaticPayableCents)
  const payableCents = Math.max(0, automaticPayableCents - manualAdjustmentDiscountCents)
  return {
    subtotalCents,
    automaticPayableCents,
    /** Paid in advance by the member's cards. */
    prepaidCents: sumCents(withCard.map(({ entitlement }) => moneyCents(entitlement?.allocated_amount))),
    /** What the garments with a card cost. No price change of the whole order may go below it. */
    fixedEntitlementCents: sumCents(withCard.map(itemTotalCents)),
    manualAdjustmentDiscountCents,
    payableCents,
    discountCents: Math.max(0, subtotalCents - payableCents),
    itemCents,
    /**
     * Each garment's part of the price change by hand, for its entry in the basket. With a coupon it is 0, since only
     * the back-end knows how a coupon is split.
     */
    basketManualDiscounts: coupon
      ? items.map(() => 0)
      : manualDiscounts(items, itemCents, adjustment, manualAdjustmentDiscountCents),
  }
}

function appliedDiscountCents(
  adjustment: ManualAdjustment | null,
  itemCents: readonly number[],
  automaticPayableCents: number,
): number {
  if (!adjustment) return 0
  const before = adjustment.scope === 'ORDER' ? automaticPayableCents : (itemCents[adjustment.item_index ?? -1] ?? 0)
  return Math.max(0, before - moneyCents(adjustment.target_amount))
}

function manualDiscounts(
  items: readonly BasketItem[],
  itemCents: readonly number[],
  adjustment: ManualAdjustment | null,
  discount: number,
): number[] {
  if (adjustment?.scope === 'ITEM') return items.map((_, index) => (index === adjustment.item_index ? discount : 0))
  return shareCents(
    discount,
    itemCents.map((cents, index) => (items[index]?.entitlement ? 0 : cents)),
  )
}

/** The amount on an entry of the basket. A coupon shows in it only when the order is this one garment. */
export function basketGroupPayableCents(group: BasketGroup, totals: BasketTotals, coupon: EligibleCoupon | null) {
  if (coupon && totals.itemCents.length === 1) return totals.payableCents
  return sumCents(
    group.indexes.map(index => (totals.itemCents[index] ?? 0) - (totals.basketManualDiscounts[index] ?? 0)),
  )
}
