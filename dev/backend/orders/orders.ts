import type { LaundryOrderDetail, LaundryOrderItem, OrderTimelineEvent } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { Refusal } from '../frame'
import type { State } from '../state'
import { storeOf } from '../stores/stores'

declare module '../state' {
  interface State {
    orders: Order[]
  }
}

/** An order as it is kept. */
export type Order = Omit<LaundryOrderDetail, 'items'> & { items: Garment[] }
export type Garment = LaundryOrderItem & { final_price: string }

/** The order, if the account works in its store. */
export function orderOf(state: State, account: Account, id: number): Order {
  const order = state.orders.find(order => order.id === id)
  if (!order) throw new Refusal('订单不存在或无权操作')
  storeOf(state, account, order.store_id)
  return order
}

/** Writes into the order's timeline what happened to it, or to one of its garments. */
export function addEvent(
  order: Order,
  event: Pick<OrderTimelineEvent, 'action' | 'summary' | 'create_time'> & Partial<OrderTimelineEvent>,
): void {
  order.timeline.push({ id: order.timeline.length + 1, remark: '', ...event })
}
