import { get, getPage, post } from '../core/client'
import type { OrderCreatePayload } from './orders'

/** PERCENT: `coupon_value` percent of the price is paid. FIXED_PRICE: that many yuan are. Any other type: yuan off. */
export interface CouponRule {
  coupon_type: string
  coupon_value: string | number
}

export interface CouponDefinition extends CouponRule {
  id: number
  coupon_name: string
  threshold_amount: string
  /** ACTIVE while it is being issued. */
  status: string
}

export interface MemberCoupon extends CouponRule {
  id: number
  coupon_no: string
  coupon_name: string
  threshold_amount: string
  status: 'AVAILABLE' | 'LOCKED' | 'USED' | 'EXPIRED' | 'REFUNDED' | 'VOID'
  /** 0: never. */
  expire_at: number
  acquired_at: number
}

/** A member's coupon that fits the order being taken, with what the order costs then. */
export interface EligibleCoupon extends CouponRule {
  member_coupon_id: number
  coupon_name: string
  discount_amount: string
  /** What the whole order costs with it. */
  payable_amount: string
}

export const getCouponDefinitions = (query: { status?: string; page?: number; limit?: number } = {}) =>
  getPage<CouponDefinition>('laundry/coupon', query)

/** Repeated with the same number, it gives the coupon once. */
export const issueMemberCoupon = (couponId: number, memberId: number, requestId: string) =>
  post(`laundry/coupon/${couponId}/issue`, { member_id: memberId, request_id: requestId })

export const getMemberCoupons = async (memberId: number, status = '') =>
  (await get<MemberCoupon[] | null>(`laundry/member/${memberId}/coupon`, { status })) ?? []

export const getEligibleCoupons = (order: OrderCreatePayload) =>
  post<EligibleCoupon[]>('laundry/order/eligible-coupons', order)
