import type { LaundryOrder, LaundryOrderItem } from '../api/orders'
import { aboutOpenOrder, aboutPayment } from '../common/deeds/paymentRegistration'
import { forget, remind, sayAfterRestart } from '../common/reminders/remind'
import { owePapers, papersOf, tagOf } from '../printing/owedPapers'
import { detailRackCandidates, isSettled } from './orderRules'
import { slotText } from './orderTexts'

type Order = Pick<LaundryOrder, 'id' | 'order_no'>
type Garment = Pick<LaundryOrderItem, 'item_code'>

// The subjects of reminders. A reminder can be ended by its subject from any screen, as soon as its matter is settled.
const paymentOf = ({ order_no }: Order) => aboutPayment(order_no)
export const completionOf = ({ order_no }: Order) => `完成订单 ${order_no}`
export const cancellationOf = ({ order_no }: Order) => `取消订单 ${order_no}`
export const rackingOf = ({ order_no }: Order) => `订单 ${order_no} 批量上挂`
/** About whether a garment has its place. These reminders end when its order no longer shows it in process. */
export const placementOf = ({ item_code }: Garment) => `确认存放衣物 ${item_code}`
/** About where a garment hangs. These reminders end when it is looked for or hung up again, or its order ends. */
export const placeOf = ({ item_code }: Garment) => `衣物 ${item_code} 挂位`

/**
 * About a payment that was refused. This reminder stays when the order is paid: a colleague has taken the money then,
 * and the clerk has taken it as well.
 */
const refusedPaymentOf = (order: Order) => `${paymentOf(order)} 被拒绝`

/** This reminder ends with the next attempt. Where no answer came, it also ends when nothing is owed any more. */
export function remindOfPayment(order: Order, text: string, isRefused: boolean): void {
  const about = isRefused ? refusedPaymentOf(order) : paymentOf(order)
  remind(`${paymentOf(order)}：${text}`, { type: 'error', about, number: order.order_no })
}

/**
 * Called before each attempt to register a payment. Answers with a function to call when the attempt has ended: if the
 * program ends sooner, its next start reminds the clerk of the payment.
 */
export function payAgain(order: Order): () => void {
  forget(paymentOf(order))
  forget(refusedPaymentOf(order))
  const about = paymentOf(order)
  return sayAfterRestart(`${about}：没有收到答复，请核对后再试`, { about, number: order.order_no })
}

export function paymentIsBooked(order: Order): void {
  forget(paymentOf(order))
  // The counter left this order open, and so hasn't printed its papers.
  if (!forget(aboutOpenOrder(order.order_no))) return
  owePapers(order.id, 'ORDER_RECEIPT', 'WASH_LABEL')
  remind(`订单 ${order.order_no} 的小票和水洗唛需补打`, { about: papersOf(order.id), number: order.order_no })
}

/** Ends the reminders that the order's newest state settles: what was in doubt is done, if only by a colleague. */
export function settleDoubts(order: LaundryOrder): void {
  if (order.order_status === 'COMPLETED') forget(completionOf(order))
  if (order.order_status === 'CANCELLED') {
    forget(cancellationOf(order))
    forget(aboutOpenOrder(order.order_no))
  }
  if (isSettled(order)) paymentIsBooked(order)
  if (!detailRackCandidates(order).length) forget(rackingOf(order))
  for (const item of order.items) {
    const { item_status, item_code: number } = item
    // A warning only said that the place wasn't confirmed. After an error nobody has told the clerk which slot the garment
    // was given, and it may have been put aside.
    if (item_status === 'PROCESSING' || forget(placementOf(item)) !== 'error') continue
    const place = slotText(item)
    if (place) remind(`衣物 ${number} 登记在“${place}”，请按登记位置存放`, { about: placeOf(item), number })
  }
  if (order.order_status !== 'COMPLETED' && order.order_status !== 'CANCELLED') return
  // The order's garments are gone: they need no papers, and nobody looks for them on a line.
  forget(papersOf(order.id))
  for (const item of order.items) [tagOf(item.id), placeOf(item)].forEach(forget)
}
