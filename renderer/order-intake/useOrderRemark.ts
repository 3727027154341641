import { ref, watch } from 'vue'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { isSameCustomer, orderCustomer } from './orderPayload'

/** The remark for the whole order, and its dialog. It can be written until the order exists. */
export function useOrderRemark(
  { createdOrder, orderRemark, inHand }: CounterState,
  messages: Pick<CounterMessages, 'tell'>,
) {
  const orderRemarkDialog = ref(false)
  const openOrderRemark = () => {
    orderRemarkDialog.value = createdOrder.value === null
  }

  /** The customer whose remark it is. Undefined if the basket was empty: then it is for the next garments. */
  let customer: ReturnType<typeof orderCustomer> | undefined
  watch(inHand, (order, { remark }) => {
    if (order.remark !== remark) customer = undefined
    // The first customer is kept. A changed number may be a correction or the next guest's, and nothing tells which.
    if (order.items.length) customer ??= orderCustomer(order)
    // The garments are gone, and so the remark isn't for the next customer's.
    else if (order.remark && customer && !isSameCustomer(customer, orderCustomer(order))) {
      orderRemark.value = ''
      // The same person may pay from a relative's account, and still count on it.
      messages.tell('warning', '顾客已更换，开单备注已清除，如仍需要请重新填写')
    }
  })

  return { orderRemarkDialog, openOrderRemark }
}
