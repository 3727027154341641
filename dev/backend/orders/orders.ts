import type {
  LaundryOrder,
  LaundryOrderDetail,
  LaundryOrderItem,
  OrderPayment,
  OrderRefund,
  OrderTimelineEvent,
  PayScene,
} from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { type Place, slotCode } from '../conveyors/conveyors'
import { Refusal } from '../frame'
import type { WashedElsewhere } from '../partnerships/partnerships'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** The oldest first: the next id follows from the last one. */
    orders: Order[]
  }
}

type Rights = 'can_cancel_order' | 'can_manage_refund'

/** An order as it is kept. */
export interface Order extends Omit<LaundryOrderDetail, 'items' | 'payments' | 'refunds' | Rights> {
  items: Garment[]
  payments: Payment[]
  refunds: Refund[]
}

type Hanging = 'conveyor_name' | 'conveyor_slot_code' | 'conveyor_slot_no'

/**
 * A garment as it is stored. Where it hangs is stored with the slot. `factory_partner_id` 0: it is washed in the store.
 */
export interface Garment extends Omit<LaundryOrderItem, Hanging>, WashedElsewhere {
  category_id: number
  extra_ids: number[]
  final_price: string
}

export interface Payment extends OrderPayment {
  /** Missing for what a card has prepaid. */
  pay_scene?: PayScene
}

export interface Refund extends OrderRefund {
  /** Number of the payment that is refunded. */
  payment_no: string
  /** When the customer got the money; 0 until then. */
  refund_time: number
}

/** The order, if the account works in its store. */
export function orderOf(state: State, account: Account, id: number): Order {
  const order = state.orders.find(order => order.id === id)
  if (!order || !account.stores[order.store_id])
    throw new Refusal('订单不存在或无权操作', 404, 'LAUNDRY_ORDER_NOT_FOUND')
  return order
}

/** A garment with its order, if the account works in its store. */
export function garmentOf(state: State, account: Account, id: number): { order: Order; garment: Garment } {
  for (const order of state.orders) {
    const garment = order.items.find(item => item.id === id)
    if (garment && account.stores[order.store_id]) return { order, garment }
  }
  throw new Refusal('衣物不存在或无权操作', 404, 'LAUNDRY_ORDER_ITEM_NOT_FOUND')
}

/** A garment with its order, by the full text of its label's QR code. */
export function garmentWithCode({ orders, stores }: State, code: string): { order: Order; garment: Garment } {
  const [, site, itemCode] = /^L1:S(\d+):(LI[0-9A-Z]+)$/.exec(code) ?? []
  if (!itemCode) throw new Refusal('请扫描完整衣物二维码')
  const siteOf = (storeId: number) => stores.find(({ id }) => id === storeId)?.site_id
  for (const order of orders) {
    const garment = order.items.find(({ item_code }) => item_code === itemCode)
    if (garment && siteOf(order.store_id) === Number(site)) return { order, garment }
  }
  throw new Refusal('没有找到该衣物，请核对二维码')
}

/** Writes into the order's timeline what happened to it, or to one of its garments. */
export function addEvent(
  order: Order,
  event: Pick<OrderTimelineEvent, 'action' | 'summary' | 'create_time'> & Partial<OrderTimelineEvent>,
): void {
  order.timeline.push({ id: order.timeline.length + 1, remark: '', ...event })
}

export function shownGarment(garment: Garment, hanging: Map<number, Place>): LaundryOrderItem {
  const place = hanging.get(garment.id)
  return {
    ...garment,
    conveyor_name: place?.conveyor.conveyor_name ?? '',
    conveyor_slot_code: place ? slotCode(place) : '',
    conveyor_slot_no: place?.slot.slot_no ?? 0,
  }
}

/** An order as lists show it. */
export const shownOrder = (order: Order, hanging: Map<number, Place>): LaundryOrder => ({
  id: order.id,
  order_no: order.order_no,
  store_id: order.store_id,
  store_name: order.store_name,
  member_id: order.member_id,
  customer_name: order.customer_name,
  customer_mobile: order.customer_mobile,
  order_status: order.order_status,
  pay_status: order.pay_status,
  total_amount: order.total_amount,
  discount_amount: order.discount_amount,
  payable_amount: order.payable_amount,
  paid_amount: order.paid_amount,
  refund_amount: order.refund_amount,
  item_count: order.item_count,
  items: order.items.map(garment => shownGarment(garment, hanging)),
  payment_methods: order.payment_methods,
  create_time: order.create_time,
  last_pay_time: order.last_pay_time,
  picked_up_at: order.picked_up_at,
})
