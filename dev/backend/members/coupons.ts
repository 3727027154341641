import type { CouponDefinition, EligibleCoupon, MemberCoupon } from '../../../renderer/api/coupons'
import type { OrderCreatePayload } from '../../../renderer/api/orders'
import { isFor } from '../catalogue/catalogue'
import { type PricedCoupon, priceOrder } from '../catalogue/pricing'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { yuan } from '../money'
import { once } from '../once'
import { type ChosenGarment, chosenGarments } from '../orders/chosenGarments'
import type { State } from '../state'
import { memberOf } from './members'

declare module '../state' {
  interface State {
    coupons: CouponRecord[]
    memberCoupons: MemberCouponRecord[]
  }
}

/** A coupon that the site gives to its members. */
export interface CouponRecord extends CouponDefinition {
  site_id: number
  /** The stores that accept the coupon; none: all stores. */
  stores: number[]
  /** The categories that the coupon is for, including those below them; none: all. */
  categories: number[]
}

export interface MemberCouponRecord extends Pick<
  MemberCoupon,
  'id' | 'coupon_no' | 'status' | 'expire_at' | 'acquired_at'
> {
  member_id: number
  coupon_id: number
}

const day = 86_400

export function couponRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/coupon', 'laundry_coupon_issue', ({ account, query }) => {
    const coupons = state.coupons.filter(({ site_id }) => site_id === account.site_id)
    return pageOf(
      coupons.filter(({ status }) => !query.status || status === query.status),
      query,
    )
  })
  admin.post(
    'laundry/coupon/:id/issue',
    'laundry_coupon_issue',
    ({ account, id, body }: Call<{ member_id: number; request_id: string }>) =>
      once(state, body.request_id, [id, body], () => {
        const { member_id } = memberOf(state, account, body.member_id)
        const coupon = state.coupons.find(coupon => coupon.id === id && coupon.site_id === account.site_id)
        if (coupon?.status !== 'ACTIVE') throw new Refusal('该优惠券未在发放中')
        giveCoupon(state, member_id, id)
      }),
  )
  admin.get('laundry/member/:id/coupon', 'laundry_member_coupon_list', ({ account, id }): MemberCoupon[] => {
    const { member_id } = memberOf(state, account, id)
    return state.memberCoupons
      .filter(held => held.member_id === member_id)
      .map(held => shownCoupon(state, held))
      .reverse()
  })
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

/** The member's coupons that the store accepts today. Whether the order is large enough is checked later. */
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

export function giveCoupon(state: State, member_id: number, coupon_id: number, now = Date.now() / 1000): void {
  const id = state.memberCoupons.length + 1
  const acquired_at = Math.floor(now)
  state.memberCoupons.push({
    id,
    member_id,
    coupon_id,
    coupon_no: `YH${String(id).padStart(8, '0')}`,
    status: 'AVAILABLE',
    acquired_at,
    expire_at: acquired_at + 60 * day,
  })
}

function shownCoupon(state: State, held: MemberCouponRecord): MemberCoupon {
  const coupon = state.coupons.find(({ id }) => id === held.coupon_id)
  if (!coupon) throw new Error(`no coupon ${held.coupon_id}`)
  const { coupon_name, coupon_type, coupon_value, threshold_amount } = coupon
  const isOver = held.status === 'AVAILABLE' && held.expire_at > 0 && held.expire_at <= Date.now() / 1000
  return {
    ...held,
    coupon_name,
    coupon_type,
    coupon_value,
    threshold_amount,
    status: isOver ? 'EXPIRED' : held.status,
  }
}
