import type { CouponDefinition, EligibleCoupon, MemberCoupon } from '../../../renderer/api/coupons'
import type { OrderCreatePayload } from '../../../renderer/api/orders'
import { isFor } from '../catalogue/catalogue'
import { type ChosenGarment, chosenGarments } from '../orders/chosenGarments'
import { type Call, type Routes } from '../frame'
import { yuan } from '../money'
import { type PricedCoupon, priceOrder } from '../catalogue/pricing'
import type { State } from '../state'

declare module '../state' {
  interface State {
    coupons: CouponRecord[]
    memberCoupons: MemberCouponRecord[]
  }
}

/** A coupon of the site, as members are given it. */
export interface CouponRecord extends CouponDefinition {
  site_id: number
  /** Where it is taken; none: in every store. */
  stores: number[]
  /** The categories, with all below them, that it is for; none: every one. */
  categories: number[]
}

export interface MemberCouponRecord extends Pick<
  MemberCoupon,
  'id' | 'coupon_no' | 'status' | 'expire_at' | 'acquired_at'
> {
  member_id: number
  coupon_id: number
}

export function couponRoutes({ admin }: Routes, state: State) {
  admin.post(
    'laundry/order/eligible-coupons',
    'laundry_order_coupon_options',
    ({ account, body }: Call<OrderCreatePayload>) => {
      const garments = chosenGarments(state, account, body)
      const without = priceOrder(garments).payable
      return usableCoupons(state, body).flatMap((coupon): EligibleCoupon[] => {
        const { payable } = priceOrder(garments, coupon)
        if (payable === without) return []
        const { member_coupon_id, coupon_name, coupon_type, coupon_value } = coupon
        return [
          {
            member_coupon_id,
            coupon_name,
            coupon_type,
            coupon_value,
            discount_amount: yuan(without - payable),
            payable_amount: yuan(payable),
          },
        ]
      })
    },
  )
}

export interface UsableCoupon extends PricedCoupon<ChosenGarment> {
  member_coupon_id: number
  coupon_name: string
}

/** The member's coupons that the store takes today, whatever the order costs. */
export const usableCoupons = (state: State, { member_id, store_id }: OrderCreatePayload): UsableCoupon[] =>
  state.memberCoupons
    .filter(held => member_id && held.member_id === member_id && held.status === 'AVAILABLE')
    .filter(({ expire_at }) => !expire_at || expire_at > Date.now() / 1000)
    .flatMap(held => {
      const coupon = state.coupons.find(({ id }) => id === held.coupon_id)
      if (!coupon || (coupon.stores.length && !coupon.stores.includes(store_id))) return []
      const fits = ({ path }: ChosenGarment) => isFor(coupon.categories, path)
      return { ...coupon, member_coupon_id: held.id, fits }
    })
