import type { LaundryOrder, OrderCreatePayload } from '../api/orders'
import { ApiError } from '../core/client'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { printWarning, type PrintOutcome } from './printWarning'

export interface OrderCreationOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'tell' | 'confirmed'>
  /** Makes the order, or turns the hold that the basket came from into it. */
  createOrder: (order: OrderCreatePayload) => Promise<LaundryOrder>
  printOrder: (orderId: number, storeId: number) => Promise<PrintOutcome[]>
}

/** Makes the order out of the basket, and prints its receipt and labels. */
export function useOrderCreation({ state, messages, createOrder, printOrder }: OrderCreationOptions) {
  /** A creation whose answer was lost may have made the order. Nothing tells a repetition from a second order. */
  let orderMayExist = false

  async function mayCreateOrder(): Promise<boolean> {
    if (!orderMayExist) return true
    const checked = await messages.confirmed({
      title: '订单可能已创建',
      text: '上次开单没有收到服务器的答复，订单可能已经创建。请先到订单管理查找这笔订单，确认没有后再继续，以免重复开单。',
      yes: '已核对，继续开单',
      no: '暂不开单',
      danger: true,
    })
    if (checked) orderMayExist = false
    return checked
  }

  async function makeOrder(): Promise<LaundryOrder> {
    try {
      const order = await createOrder(state.orderPayload())
      state.createdOrder.value = order
      state.activeHoldId.value = 0
      return order
    } catch (error) {
      orderMayExist = error instanceof ApiError && error.code === 0
      throw error
    }
  }

  async function printLabels({ id }: LaundryOrder): Promise<void> {
    const warning = await printWarning(() => printOrder(id, state.selectedStoreId.value))
    if (warning) messages.tell('warning', warning)
  }

  return { mayCreateOrder, makeOrder, printLabels }
}
