import type { PayStatus } from '../../bridge/pay-status'
import { get, getPage, post, put } from '../core/client'
import type { OrderStatus } from './orders'
import { numbers, withLists } from './whole'

/** Amounts are yuan with two decimals. Times are Unix seconds, or come in another form that `memberTime` reads. */
export interface Member {
  member_id: number
  member_no: string
  nickname: string
  mobile: string
  headimg: string
  /** 0 not stated, 1 male, 2 female. */
  sex: number
  birthday: string
  member_level: number
  member_level_name: string
  /** The percentage of the price that the member pays; 100: no discount. */
  member_discount_percent: number | string
  balance: string
  point: number
  /** 1 normal, 0 disabled. */
  status: number
  register_store_name: string
  create_time: number
  /** The care remark; it is written as `remark`. */
  laundry_remark: string
}

export interface MemberLevel {
  level_id: number
  level_name: string
  /** NORMAL marks the ordinary level. */
  level_code: string
  growth: number
  discount_percent: number | string
  remark: string
  is_default: number
  status: number
  sort: number
  level_benefits: object
  level_gifts: object
}

export interface MemberOptions {
  stores: { id: number; store_name: string; store_short_name: string }[]
  member_levels: MemberLevel[]
  default_member_level_id: number
}

export interface MemberOrder {
  id: number
  order_no: string
  store_name: string
  item_count: number
  payable_amount: string
  payment_type_name: string
  order_status: OrderStatus
  pay_status: PayStatus
  order_status_name: string
  pay_status_name: string
  create_time: number
}

export interface MemberRecharge {
  id: number
  recharge_no: string
  store_name: string
  recharge_amount: string
  gift_balance: string
  pay_type_name: string
  transaction_no: string
  credited_at: number
}

export interface MemberBalanceLog {
  id: number
  create_time: number
  from_type: string
  from_type_name: string
  /** Negative: taken from the balance. */
  account_data: string
  account_sum: string
  memo: string
}

/** A card that a member holds: a number of uses of some services. */
export interface MemberCard {
  id: number
  entitlement_no: string
  activity_name: string
  activity_type_name: string
  total_quantity: number
  remaining_quantity: number
  locked_quantity: number
  availability_status_name: string
  status_name: string
  effective_at: number
  expire_at: number
  order?: { paid_amount: string } | null
  total_allocated_amount: string
  purchase_store_name: string
  pay_type_name: string
  can_refund: boolean
}

/** How money was taken outside of the system. */
export type OfflinePayType = 'CASH' | 'WECHAT' | 'ALIPAY' | 'OTHER'

/** A write of money carries the number of its dialog's opening, so that a retry is booked once. */
export interface MoneyWrite {
  store_id: number
  confirmed: boolean
  request_id: string
}

export interface MemberRechargeTier {
  tier_id: number
  recharge_amount: string
  gift_balance: string
}

export interface MemberRechargeRequest extends MoneyWrite {
  amount: string
  pay_type: OfflinePayType
  transaction_no: string
  remark: string
  /** 0: an amount that the customer chose, without a gift. */
  tier_id: number
}

export interface MemberBalanceAdjustment extends MoneyWrite {
  direction: 'DEDUCT' | 'INCREASE'
  amount: string
  reason_code: 'RECHARGE_CORRECTION' | 'REFUND_CORRECTION' | 'BUSINESS_CORRECTION' | 'OTHER'
  memo: string
}

/** A card on sale in a store. */
export interface MemberCardOption {
  activity_id: number
  activity_name: string
  activity_type_name: string
  benefit_quantity: number
  /** AFTER_RECEIVE: for `valid_days`; FIXED_RANGE: between the two times; anything else: while the activity lasts. */
  valid_type: string
  valid_days: number
  valid_start_time: number
  valid_end_time: number
  redeem_store_scope_type: string
  market_price: string
  purchase_price: string
  max_purchase_quantity: number
}

export interface MemberCardActivation extends MoneyWrite {
  activity_id: number
  purchase_quantity: number
  pay_type: OfflinePayType
  transaction_no: string
  remark: string
}

export interface MemberCardRefund extends MoneyWrite {
  transaction_no: string
  reason: string
}

export interface MemberQuery {
  page: number
  limit: number
  keyword?: string
  /** 0: every level. */
  member_level?: number
}

export interface NewMember {
  mobile: string
  nickname: string
  /** 0: the site's default level. */
  member_level: number
  register_store_id: number
  remark: string
}

export type MemberProfile = Pick<Member, 'nickname' | 'mobile' | 'member_level' | 'sex' | 'birthday' | 'status'> & {
  remark: string
}

export type MemberLevelWrite = Pick<
  MemberLevel,
  'level_name' | 'growth' | 'discount_percent' | 'remark' | 'level_benefits' | 'level_gifts'
>

export const getMemberPage = (query: MemberQuery) => getPage<Member>('laundry/member', query)
export const getMemberInfo = (memberId: number) => get<Member>(`laundry/member/${memberId}`)
export const getMemberOptions = async () =>
  withLists(await get<MemberOptions>('laundry/member/options'), 'stores', 'member_levels')
export const quickAddMember = (member: NewMember) => post<Member>('laundry/member', member)
export const updateMember = (memberId: number, profile: MemberProfile) =>
  put<Member>(`laundry/member/${memberId}`, profile)
export const updateMemberRemark = (memberId: number, remark: string) =>
  put(`laundry/member/${memberId}/remark`, { remark })

export const getLaundryMemberLevels = async () =>
  ((await get<MemberLevel[] | null>('laundry/member/level')) ?? []).map(level => ({
    ...level,
    ...numbers(level, 'is_default', 'status'),
  }))
export const addLaundryMemberLevel = (level: MemberLevelWrite) => post('laundry/member/level', level)
export const editLaundryMemberLevel = (levelId: number, level: MemberLevelWrite) =>
  put(`laundry/member/level/${levelId}`, level)

export const getMemberOrders = (memberId: number, page = 1) =>
  getPage<MemberOrder>(`laundry/member/${memberId}/orders`, { page, limit: 10 })
export const getMemberRecharges = (memberId: number, page = 1) =>
  getPage<MemberRecharge>(`laundry/member/${memberId}/recharge`, { page, limit: 20 })
export const getMemberBalanceLogs = (memberId: number, page = 1) =>
  getPage<MemberBalanceLog>(`laundry/member/${memberId}/balance-log`, { page, limit: 20 })
export const getMemberCards = (memberId: number, page = 1) =>
  getPage<MemberCard>(`laundry/member/${memberId}/card`, { page, limit: 50 })

export const getMemberRechargeOptions = (memberId: number, storeId: number) =>
  get<MemberRechargeTier[]>(`laundry/member/${memberId}/recharge/options`, { store_id: storeId })
export const recordMemberRecharge = (memberId: number, recharge: MemberRechargeRequest) =>
  post<unknown>(`laundry/member/${memberId}/recharge`, recharge)
export const adjustMemberBalance = (memberId: number, adjustment: MemberBalanceAdjustment) =>
  post<{ after_balance: string; direction: MemberBalanceAdjustment['direction']; change_amount: string }>(
    `laundry/member/${memberId}/balance-adjustment`,
    adjustment,
  )

export const getMemberCardOptions = (memberId: number, storeId: number) =>
  get<MemberCardOption[]>(`laundry/member/${memberId}/card/options`, { store_id: storeId })
export const activateMemberCard = (memberId: number, card: MemberCardActivation) =>
  post<unknown>(`laundry/member/${memberId}/card`, card)
export const refundMemberCard = (memberId: number, entitlementId: number, refund: MemberCardRefund) =>
  post<unknown>(`laundry/member/${memberId}/card/${entitlementId}/refund`, refund)
