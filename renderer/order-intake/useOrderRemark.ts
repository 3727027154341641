import { ref } from 'vue'
import type { CounterState } from './counterState'

/** What the laundry should know about the whole order is written in a dialog, until the order is made. */
export function useOrderRemark({ createdOrder }: CounterState) {
  const orderRemarkDialog = ref(false)
  const openOrderRemark = () => {
    orderRemarkDialog.value = createdOrder.value === null
  }
  return { orderRemarkDialog, openOrderRemark }
}
