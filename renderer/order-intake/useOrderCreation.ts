import type { LaundryOrder, OrderCreatePayload } from '../api/orders'
import { aboutOpenOrder } from '../common/deeds/paymentRegistration'
import { sayAfterRestart } from '../common/reminders/remind'
import { useIsLeft } from '../common/deeds/useIsLeft'
import { nameLoss } from '../common/deeds/useLeaveQuestion'
import { endsLogin, isUnanswered } from '../core/client'
import { awaitPrint } from '../printing/awaitPrint'
import { papersOf } from '../printing/owedPapers'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { customerLine } from './orderPayload'
import { printWarning, type PrintOutcome } from './printWarning'
import { useUnansweredOrders } from './useUnansweredOrders'

export interface OrderCreationOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'tell' | 'remind' | 'confirmed'>
  /** Makes the order, or turns the hold that the basket came from into it. */
  createOrder: (order: OrderCreatePayload) => Promise<LaundryOrder>
  printOrder: (orderId: number, storeId: number) => Promise<PrintOutcome[]>
}

const openOrderText = ({ order_no }: LaundryOrder) =>
  `订单 ${order_no} 已创建，收款未完成登记。请到订单管理核对后补登收款，勿重复开单；小票和水洗唛需补打`

/** Makes the order out of the basket, and prints its receipt and labels. What a crash leaves open is said after it. */
export function useOrderCreation({ state, messages, createOrder, printOrder }: OrderCreationOptions) {
  const { mayCreateOrder, whileUnanswered } = useUnansweredOrders(state, messages)
  const isLeft = useIsLeft()

  /** Until it is called, a restart speaks of the order: the clerk would make it again. */
  let settled = () => {}

  async function makeOrder(): Promise<LaundryOrder> {
    const order = await whileUnanswered(() => createOrder(state.orderPayload()))
    state.createdOrder.value = order
    settled = sayAfterRestart(openOrderText(order), aboutOpenOrder(order.order_no))
    return order
  }

  /** Of an order that isn't made; one without an answer is spoken of already. */
  function tellFailure(error: unknown, text: string): void {
    if (isUnanswered(error)) return
    // Whoever has left the screen thinks that the order is made.
    if (isLeft() || endsLogin(error)) messages.remind(`${customerLine(state.inHand.value)}：未开单，${text}`)
    else messages.tell('error', text)
  }

  const remindOfOpenOrder = (order: LaundryOrder) =>
    void messages.remind(openOrderText(order), aboutOpenOrder(order.order_no))

  /** Once the order is settled, since its labels say whether it is paid. The clerk goes on meanwhile. */
  async function printPapers({ id, order_no }: LaundryOrder): Promise<void> {
    settled()
    const subject = `订单 ${order_no}`
    const printed = printWarning(() => printOrder(id, state.selectedStoreId.value), subject)
    void printed.then(nameLoss(`${subject} 的小票和水洗唛正在打印。`))
    const warning = await awaitPrint(printed, subject, papersOf(id))
    if (warning) messages.remind(warning, papersOf(id))
  }

  return { mayCreateOrder, makeOrder, tellFailure, remindOfOpenOrder, printPapers }
}
