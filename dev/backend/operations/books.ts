import type { PayScene, PayType } from '../../../renderer/api/orders'
import { cents, sum } from '../money'
import type { Order } from '../orders/orders'
import type { State } from '../state'

/** A span of time. `from` belongs to it, `to` doesn't, so that adjacent spans neither overlap nor leave a gap. */
export interface Span {
  from: number
  to: number
}

export interface Movement {
  amount: number
  time: number
  store_id: number
}

export interface Receipt extends Movement {
  pay_type: PayType
  pay_scene: PayScene
}

export const within = ({ from, to }: Span, time: number) => time >= from && time < to

/**
 * What customers paid for orders of some stores within the span, and what they got back. Home, reports and shifts all
 * use it. Payments with a card are left out, since that money came when the card was sold.
 */
export function moneyOf(state: State, stores: number[], span: Span): { receipts: Receipt[]; refunds: Movement[] } {
  const orders = state.orders.filter(({ store_id }) => stores.includes(store_id))
  const isMoney = ({ payments }: Order, no: string) =>
    payments.some(({ payment_no, pay_type }) => payment_no === no && pay_type !== 'MARKETING_PREPAID')
  return {
    receipts: orders.flatMap(order =>
      order.payments
        .filter(({ status, pay_time }) => status === 'SUCCESS' && within(span, pay_time))
        .filter(({ payment_no }) => isMoney(order, payment_no))
        .map(({ amount, pay_type, pay_scene = 'ORDER', pay_time }) => ({
          amount: cents(amount),
          pay_type,
          pay_scene,
          time: pay_time,
          store_id: order.store_id,
        })),
    ),
    refunds: orders.flatMap(order =>
      order.refunds
        .filter(({ status, refund_time }) => status === 'SUCCESS' && within(span, refund_time))
        .filter(({ payment_no }) => isMoney(order, payment_no))
        .map(refund => ({ amount: cents(refund.refund_amount), time: refund.refund_time, store_id: order.store_id })),
    ),
  }
}

export const total = (movements: Movement[]) => sum(movements.map(({ amount }) => amount))

/** Orders that were taken in within the span, including cancelled ones. */
export const ordersOf = (state: State, stores: number[], span: Span) =>
  state.orders.filter(({ store_id, create_time }) => stores.includes(store_id) && within(span, create_time))

/** The amount due for the orders; cancelled ones don't count. */
export const payableOf = (orders: Order[]) => sum(orders.filter(isValid).map(order => cents(order.payable_amount)))

export const isValid = ({ order_status }: Order) => order_status !== 'CANCELLED'
