import type { LaundryOrder, LaundryOrderItem } from '../api/orders'
import { aboutOpenOrder, aboutPayment } from '../common/deeds/paymentRegistration'
import { forget, remind, sayAfterRestart } from '../common/reminders/remind'
import { owePapers, papersOf, tagOf } from '../printing/owedPapers'
import { detailRackCandidates, isSettled } from './orderRules'

type Order = Pick<LaundryOrder, 'id' | 'order_no'>
type Garment = Pick<LaundryOrderItem, 'item_code'>

// What reminders are about. Whoever settles it ends them, wherever they were made.
const paymentOf = ({ order_no }: Order) => aboutPayment(order_no)
export const completionOf = ({ order_no }: Order) => `完成订单 ${order_no}`
export const cancellationOf = ({ order_no }: Order) => `取消订单 ${order_no}`
export const rackingOf = ({ order_no }: Order) => `订单 ${order_no} 批量上挂`
/** Whether the garment has a place. This ends when its order shows it ready. */
export const placementOf = ({ item_code }: Garment) => `确认存放衣物 ${item_code}`
/** Where it hangs. This ends when it is looked for or hung anew. */
export const placeOf = ({ item_code }: Garment) => `衣物 ${item_code} 挂位`

/** Stays though the order is paid: then a colleague has taken the money, too, and the clerk still has theirs. */
const refusedPaymentOf = (order: Order) => `${paymentOf(order)} 被拒绝`

/** Ends with the next attempt. Where no answer came, it also ends when nothing is owed any more. */
export const remindOfPayment = (order: Order, text: string, isRefused: boolean) =>
  void remind(`${paymentOf(order)}：${text}`, 'error', isRefused ? refusedPaymentOf(order) : paymentOf(order))

/** A new attempt begins. Call the answer when it has ended: if the program ends sooner, the next start says so. */
export function payAgain(order: Order): () => void {
  forget(paymentOf(order))
  forget(refusedPaymentOf(order))
  return sayAfterRestart(`${paymentOf(order)}：没有收到答复，请核对后再试`, paymentOf(order))
}

export function paymentIsBooked(order: Order): void {
  forget(paymentOf(order))
  // Left open by the counter, which would have printed them.
  if (!forget(aboutOpenOrder(order.order_no))) return
  owePapers(order.id, 'ORDER_RECEIPT', 'WASH_LABEL')
  remind(`订单 ${order.order_no} 的小票和水洗唛需补打`, 'warning', papersOf(order.id))
}

/** Ends what an order that was just read has settled: what was in doubt was done after all, or by a colleague. */
export function settleDoubts(order: LaundryOrder): void {
  if (order.order_status === 'COMPLETED') forget(completionOf(order))
  if (order.order_status === 'CANCELLED') {
    forget(cancellationOf(order))
    forget(aboutOpenOrder(order.order_no))
  }
  if (isSettled(order)) paymentIsBooked(order)
  if (!detailRackCandidates(order).length) forget(rackingOf(order))
  for (const item of order.items) if (item.item_status !== 'PROCESSING') forget(placementOf(item))
  if (order.order_status !== 'COMPLETED' && order.order_status !== 'CANCELLED') return
  // Its garments are gone: they need no papers, and nobody looks for them on a line.
  forget(papersOf(order.id))
  for (const item of order.items) [tagOf(item.id), placeOf(item)].forEach(forget)
}
