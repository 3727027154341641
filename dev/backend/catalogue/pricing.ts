import type { CatalogExtra, CatalogPriceRule, EligibleEntitlement } from '../../../renderer/api/catalogue'
import type { CouponRule } from '../../../renderer/api/coupons'
import type { ManualAdjustment } from '../../../renderer/api/orders'
import { Refusal } from '../frame'
import { cents, percentOf, readCents, share, sum, yuan } from '../money'

// How a price comes about, step by step: the member's level lowers the price of a cell; a card replaces the garment's
// price; then a coupon and a manual change lower the price of the garments without a card.

/** What a variant costs with one wash plan. */
type CellPrice = Pick<CatalogPriceRule, 'sale_price' | 'original_price'>

/** A cell's price for members, who pay `percent` of it. Without an original price the regular one takes its place. */
export function memberPrice(price: string, original: string | null, percent: string | number): CellPrice {
  const sale = percentOf(cents(price), percent)
  return { sale_price: yuan(sale), original_price: original ?? (sale < cents(price) ? price : null) }
}

export interface PricedGarment {
  cell: CellPrice
  extras: Pick<CatalogExtra, 'price_type' | 'price_value'>[]
  card?: Pick<EligibleEntitlement, 'allocated_amount' | 'include_extra'>
}

export interface PricedCoupon<Garment> extends CouponRule {
  threshold_amount: string
  /** Whether the coupon applies to the garment. */
  fits: (garment: Garment) => boolean
}

/** The price of an order, and each garment's share of it. The shares add up to the order's amount. */
export function priceOrder<Garment extends PricedGarment>(
  garments: Garment[],
  coupon?: PricedCoupon<Garment>,
  change?: ManualAdjustment,
) {
  if (coupon && change?.scope === 'ITEM') throw new Refusal('已选优惠券时仅支持整单改价')
  const single = garments.map(garment => ({
    garment,
    ...garmentPrice(garment),
    inCoupon: !garment.card && Boolean(coupon?.fits(garment)),
  }))

  const couponPrices = single.map(({ amount, inCoupon }) => (inCoupon ? amount : 0))
  const couponShares = share(coupon ? couponDiscount(coupon, sum(couponPrices)) : 0, couponPrices)
  const lowered = single.map((price, at) => {
    const couponShare = couponShares[at] ?? 0
    return { ...price, couponShare, amount: price.amount - couponShare }
  })

  const manualShares = change ? manualDiscounts(lowered, change) : []
  const priced = lowered.map((price, at) => {
    const manualShare = manualShares[at] ?? 0
    return { ...price, manualShare, amount: price.amount - manualShare }
  })
  return {
    garments: priced,
    total: sum(priced.map(({ listed }) => listed)),
    payable: sum(priced.map(({ amount }) => amount)),
    /** The part that was paid with cards. */
    prepaid: sum(priced.map(({ prepaid }) => prepaid)),
  }
}

function garmentPrice({ cell, extras, card }: PricedGarment) {
  const sale = cents(cell.sale_price)
  const extra = sum(
    extras.map(({ price_type, price_value }) =>
      price_type === 'percent' ? percentOf(sale, price_value) : cents(price_value),
    ),
  )
  const prepaid = card ? cents(card.allocated_amount) : 0
  return {
    /** Price before all discounts. */
    listed: cents(cell.original_price ?? cell.sale_price) + extra,
    /** Without a card. */
    regular: sale + extra,
    prepaid,
    hasCard: Boolean(card),
    amount: card ? prepaid + (card.include_extra ? 0 : extra) : sale + extra,
  }
}

/** A coupon's discount; 0 if the amount is below the threshold. */
function couponDiscount({ coupon_type, coupon_value, threshold_amount }: PricedCoupon<never>, amount: number): number {
  if (amount < cents(threshold_amount)) return 0
  if (coupon_type === 'PERCENT') return amount - percentOf(amount, coupon_value)
  if (coupon_type === 'FIXED_PRICE') return Math.max(0, amount - cents(coupon_value))
  return Math.min(amount, cents(coupon_value))
}

function manualDiscounts(garments: { amount: number; hasCard: boolean }[], change: ManualAdjustment): number[] {
  const prices = garments.map(({ amount, hasCard }, at) => ({
    amount: change.scope === 'ORDER' || at === change.item_index ? amount : 0,
    hasCard,
  }))
  const before = sum(prices.map(({ amount }) => amount))
  const fixed = sum(prices.map(({ amount, hasCard }) => (hasCard ? amount : 0)))
  const after = readCents(change.target_amount)
  if (after === null) throw new Refusal('请输入正确的改后金额，最多两位小数')
  if (after >= before) throw new Refusal('人工改价只能降低应付金额')
  if (after < fixed) {
    throw new Refusal(
      change.scope === 'ITEM' ? '已使用预付权益的衣物不能人工改价' : '改后整单金额不能低于已使用的预付权益金额',
    )
  }
  return share(
    before - after,
    prices.map(({ amount, hasCard }) => (hasCard ? 0 : amount)),
  )
}
