import type { LaundryOrder, OrderCreatePayload } from '../api/orders'
import { aboutOpenOrder } from '../common/deeds/paymentRegistration'
import { sayAfterRestart } from '../common/reminders/remind'
import { useIsLeft } from '../common/deeds/useIsLeft'
import { nameLoss } from '../common/deeds/useLeaveQuestion'
import { isUnanswered } from '../core/client'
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
  /** Creates the order, or turns the hold that the basket came from into it. */
  createOrder: (order: OrderCreatePayload) => Promise<LaundryOrder>
  printOrder: (orderId: number, storeId: number) => Promise<PrintOutcome[]>
}

const openOrderText = ({ order_no }: LaundryOrder) =>
  `订单 ${order_no} 已创建，收款未完成登记。请到订单管理核对后补登收款，勿重复开单；小票和水洗唛需补打`
const openOrder = ({ order_no }: LaundryOrder) => ({ about: aboutOpenOrder(order_no), number: order_no })

/**
 * Creates the order from the basket, and prints its receipt and labels. If the program ends before the order is
 * settled, its next start says so.
 */
export function useOrderCreation({ state, messages, createOrder, printOrder }: OrderCreationOptions) {
  const { mayCreateOrder, whileUnanswered } = useUnansweredOrders(state, messages)
  const isLeft = useIsLeft()

  /** Called when the order is settled. Until then a restart reminds of it: the clerk might create it again. */
  let settled = () => {}

  async function makeOrder(): Promise<LaundryOrder> {
    const order = await whileUnanswered(() => createOrder(state.orderPayload()))
    state.createdOrder.value = order
    settled = sayAfterRestart(openOrderText(order), openOrder(order))
    return order
  }

  /** Tells why the order wasn't created. If no answer came, `useUnansweredOrders` has told so already. */
  function tellFailure(error: unknown, text: string): void {
    if (isUnanswered(error)) return
    // A clerk who has left the screen thinks that the order was created.
    if (isLeft()) messages.remind(`${customerLine(state.inHand.value)}：未开单，${text}`)
    else messages.tell('error', text)
  }

  const remindOfOpenOrder = (order: LaundryOrder) => void messages.remind(openOrderText(order), openOrder(order))

  /** Called once the order is settled, since its papers say whether it is paid. The clerk can go on meanwhile. */
  async function printPapers({ id, order_no }: LaundryOrder): Promise<void> {
    settled()
    const subject = `订单 ${order_no}`
    const printed = printWarning(() => printOrder(id, state.selectedStoreId.value), subject)
    void printed.then(nameLoss(`${subject} 的小票和水洗唛正在打印。`))
    const papers = { about: papersOf(id), number: order_no }
    const warning = await awaitPrint(printed, subject, papers)
    if (warning) messages.remind(warning, papers)
  }

  return { mayCreateOrder, makeOrder, tellFailure, remindOfOpenOrder, printPapers }
}
