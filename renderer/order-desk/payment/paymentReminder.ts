import type { LaundryOrder } from '../../api/orders'
import { openOrder } from '../../common/paymentRegistration'
import { forget, remind } from '../../common/remind'

type Order = Pick<LaundryOrder, 'order_no'>

const paymentOf = ({ order_no }: Order) => `订单 ${order_no} 收款`

/** An attempt without an answer is spoken of until the next one, or until nothing is owed. */
export const remindOfPayment = (order: Order, text: string) =>
  void remind(`${paymentOf(order)}：${text}`, 'error', paymentOf(order))

export const payAgain = (order: Order) => void forget(paymentOf(order))

export function paymentIsBooked(order: Order): void {
  forget(paymentOf(order))
  if (forget(openOrder(order.order_no))) remind(`订单 ${order.order_no} 的小票和水洗唛需补打`)
}
