import type { PayStatus } from '../../bridge/pay-status'
import { get, getPage, post, type PageResult } from '../core/client'
import type { AttributeType, GarmentAttribute, ProcessMode } from './catalogue'
import type { GarmentImage } from './photos'
import { withLists, withTexts } from './whole'

export type OrderStatus = 'PROCESSING' | 'PARTIAL_READY' | 'READY' | 'COMPLETED' | 'ABNORMAL' | 'CANCELLED'
export type OrderItemStatus = 'PROCESSING' | 'READY' | 'COMPLETED' | 'ABNORMAL' | 'CANCELLED'
export type RackStatus = 'UNRACKED' | 'RACKED'
export type FactoryItemStatus =
  | 'WAIT_FACTORY'
  | 'FACTORY_SENT'
  | 'FACTORY_RECEIVED'
  | 'FACTORY_PROCESSING'
  | 'FACTORY_OUT'
  | 'STORE_RECEIVED'
  | 'READY'
  | 'COMPLETED'
  | 'ABNORMAL'

/** MARKETING_PREPAID is what a member's card paid; the back-end books it by itself. */
export type PayType = 'CASH' | 'WECHAT' | 'ALIPAY' | 'BALANCE' | 'POINTS' | 'OTHER' | 'MARKETING_PREPAID'

/** An order as lists show it. Amounts are yuan with two decimals, times are Unix seconds, 0 for none. */
export interface LaundryOrder {
  id: number
  order_no: string
  store_id: number
  store_name: string
  /** 0: a walk-in guest. */
  member_id: number
  customer_name: string
  customer_mobile: string
  order_status: OrderStatus
  pay_status: PayStatus
  total_amount: string
  discount_amount: string
  payable_amount: string
  paid_amount: string
  refund_amount: string
  item_count: number
  items: LaundryOrderItem[]
  payment_methods: PayType[]
  create_time: number
  last_pay_time: number
  picked_up_at: number
}

/** An order with the fields that come only when it is read by itself. */
export interface LaundryOrderDetail extends LaundryOrder {
  remark: string
  can_cancel_order: boolean | number
  can_manage_refund: boolean | number
  discounts: OrderDiscount[]
  payments: OrderPayment[]
  /** Newest first. */
  refunds: OrderRefund[]
  redemptions: EntitlementRedemption[]
  timeline: OrderTimelineEvent[]
}

export interface LaundryOrderItem {
  id: number
  item_code: string
  service_name: string
  variant_name: string
  wash_method_name: string
  service_level_name: string
  service_image: string
  item_status: OrderItemStatus
  process_mode: ProcessMode
  factory_status: FactoryItemStatus | ''
  rack_status: RackStatus
  conveyor_name: string
  conveyor_slot_code: string
  conveyor_slot_no: number
  color: string
  material: string
  defect_snapshot: AttributeSnapshot | null
  care_snapshot: AttributeSnapshot | null
  remark: string
  images?: GarmentImage[]
  redemptions?: EntitlementRedemption[]
}

export interface OrderPayment {
  payment_no: string
  pay_type: PayType
  amount: string
  /** SUCCESS counts as paid, PENDING isn't decided yet. */
  status: string
  pay_time: number
  /** Above 0: an online payment that can go back to its source. */
  trade_id?: number | string
}

export interface OrderDiscount {
  discount_type: 'MEMBER' | 'COUPON' | 'ACTIVITY' | 'MANUAL' | 'PROMOTION' | 'OTHER'
  title: string
  source_id: number
  source_code: string
  discount_amount: string
  order_item_id: number
  remark: string
  snapshot_json: {
    scope?: 'ORDER' | 'ITEM'
    requested_before_amount?: string
    requested_target_amount?: string
    reason_label?: string
    remark?: string
    entitlement_id?: number
  } | null
}

/** One use of a member's card. */
export interface EntitlementRedemption {
  id: number
  entitlement_id: number
  redemption_no: string
  order_item_id: number
  status: 'LOCKED' | 'USED' | 'RELEASED' | 'REVERSED'
  quantity: number
  allocated_amount: string
  original_amount: string
  locked_at: number
  used_at: number
  reversed_at: number
  update_time: number
  snapshot_json: {
    activity?: { activity_name?: string }
    entitlement_no?: string
    service?: { service_name?: string }
  } | null
}

export interface OrderRefund {
  id: number
  status: 'PENDING' | 'SUCCESS' | 'FAILED' | 'CLOSED'
  refund_amount: string
}

export interface OrderTimelineEvent {
  /** A text beginning "factory-" for what the partner factory did with one garment. */
  id: number | string
  order_item_id?: number
  service_name?: string
  action: string
  to_status?: string
  summary: string
  remark: string
  create_time: number
}

/** The order as the counter sends it. It names what was chosen; the back-end prices it. */
export interface OrderCreatePayload {
  store_id: number
  member_id: number
  customer_name: string
  customer_mobile: string
  order_source: 'POS'
  fulfillment_type: 'STORE'
  remark: string
  member_coupon_id: number
  manual_adjustment?: ManualAdjustment
  items: OrderItemPayload[]
}

export interface OrderItemPayload {
  service_item_id: number
  variant_id: number
  wash_method_id: number
  service_level_id: number
  extra_ids: number[]
  color: string
  material: string
  defect_snapshot: AttributeSnapshot | null
  care_snapshot: AttributeSnapshot | null
  remark: string
  entitlement_id?: number
  entitlement_redemption_key?: string
}

/** The chosen attributes of a garment as the catalogue delivered them, only for types with a choice. */
export type AttributeSnapshot = Partial<Record<AttributeType, GarmentAttribute[]>>

/** A price lowered by hand, for the whole order or for the garment at `item_index`. */
export interface ManualAdjustment {
  scope: 'ORDER' | 'ITEM'
  item_index: number | null
  target_amount: string
  reason_code: string
  remark: string
}

/** One payment of an order. A retry sends the same `payment_no`, so that it is booked once. */
export interface PaymentLeg {
  pay_type: PayType
  amount: string
  payment_no: string
}

export interface OrderPaymentState {
  order: LaundryOrder
  payments: OrderPayment[]
}

/** PICKUP: paid when the garments are collected. */
export type PayScene = 'ORDER' | 'PICKUP'

/** Empty texts and zeros don't filter. Times are Unix seconds. */
export interface OrderQuery {
  page: number
  limit: number
  customer_name?: string
  customer_mobile?: string
  order_no?: string
  /** Part of a name, a mobile or an order number. */
  keyword?: string
  /** 0: every store that the user may work in. */
  store_id?: number
  /** FACTORY: orders with garments that a partner factory washes. */
  process_mode?: '' | 'FACTORY'
  start_time?: number
  end_time?: number
  order_status?: OrderStatus | ''
}

export interface OrderPageResult extends PageResult<LaundryOrder> {
  /** How many orders in each status match the other filters; '' for all. */
  status_counts: Partial<Record<OrderStatus | '', number>>
}

export interface CancelResult {
  /** Only when the cancellation gives money back. */
  refund?: OrderRefund | null
}

/** How a request for several garments or orders went, one entry for each id that was sent. */
export interface BatchResult {
  success_count: number
  failed_count: number
  results: BatchEntry[]
}

export interface BatchEntry {
  id: number
  success: boolean | number
  /** Why it was refused: `batchFailureMessage` has the words. */
  code: string
}

const wholeItem = (item: LaundryOrderItem) =>
  withTexts(item, 'item_code', 'service_name', 'variant_name', 'color', 'material', 'remark')

const wholeOrder = <Order extends LaundryOrder>(order: Order): Order => ({
  ...withTexts(withLists(order, 'payment_methods'), 'customer_name', 'customer_mobile'),
  items: (order.items ?? []).map(wholeItem),
})

export const getOrderPage = (query: OrderQuery) =>
  getPage<LaundryOrder, OrderPageResult>('laundry/order', { ...query, pos_overview: 1 }, wholeOrder)

export async function getOrderDetail(id: number): Promise<LaundryOrderDetail> {
  const order = wholeOrder(await get<LaundryOrderDetail>(`laundry/order/${id}`))
  return withTexts(withLists(order, 'discounts', 'payments', 'refunds', 'redemptions', 'timeline'), 'remark')
}

export const completeLaundryOrder = (id: number) => post(`laundry/order/${id}/complete`, { remark: '' })

export const batchCompleteLaundryOrders = (orderIds: readonly number[]) =>
  post<BatchResult>('laundry/order/batch/complete', { order_ids: orderIds, confirmed_pickup: 1 })

/** Call this only after the clerk has confirmed that no garment was begun. */
export const cancelLaundryOrder = (id: number, reason: string) =>
  post<CancelResult>(`laundry/order/${id}/cancel`, { reason, confirmed_not_started: 1 })

/** Has the back-end ask the payment platform how far the refund is. */
export const syncLaundryRefund = (orderId: number, refundId: number) =>
  post(`laundry/order/${orderId}/refund/${refundId}/sync`)

export const createLaundryOrder = (order: OrderCreatePayload) => post<LaundryOrder>('laundry/order', order)

export const recordOrderPayment = (orderId: number, payments: PaymentLeg[], scene: PayScene = 'ORDER') =>
  post<OrderPaymentState>(`laundry/order/${orderId}/payment/record`, { pay_scene: scene, payments })

export const getOrderPaymentState = async (orderId: number) =>
  withLists(await get<OrderPaymentState>(`laundry/order/${orderId}/payment`), 'payments')
