import { ref, watch } from 'vue'
import type { CounterState } from './counterState'
import { isSameCustomer, orderCustomer } from './orderPayload'

/** What the laundry should know about the whole order is written in a dialog, until the order is made. */
export function useOrderRemark({ createdOrder, orderRemark, inHand }: CounterState) {
  const orderRemarkDialog = ref(false)
  const openOrderRemark = () => {
    orderRemarkDialog.value = createdOrder.value === null
  }

  /** For whose garments the remark was written. Undefined over an empty basket, where it is for those to come. */
  let customer: ReturnType<typeof orderCustomer> | undefined
  watch(inHand, (order, { remark }) => {
    if (order.remark !== remark) customer = undefined
    // The first one stays: a corrected number can't be told from the next guest's.
    if (order.items.length) customer ??= orderCustomer(order)
    // What was written for garments that are gone isn't said of the next customer's.
    else if (customer && !isSameCustomer(customer, orderCustomer(order))) orderRemark.value = ''
  })

  return { orderRemarkDialog, openOrderRemark }
}
