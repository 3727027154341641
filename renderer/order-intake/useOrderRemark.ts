import { ref } from 'vue'
import type { CounterState } from './counterState'

/** The dialog for the remark on the whole order, which can be written until the order exists. */
export function useOrderRemark({ createdOrder }: CounterState) {
  const orderRemarkDialog = ref(false)
  const openOrderRemark = () => {
    orderRemarkDialog.value = createdOrder.value === null
  }

  return { orderRemarkDialog, openOrderRemark }
}
