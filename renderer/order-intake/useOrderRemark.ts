import { ref } from 'vue'
import type { CounterState } from './counterState'

/** What the laundry should know about the whole order. */
export function useOrderRemark({ orderRemark, createdOrder }: CounterState) {
  const orderRemarkDialog = ref(false)
  const orderRemarkDraft = ref('')

  function openOrderRemark(): void {
    if (createdOrder.value) return
    orderRemarkDraft.value = orderRemark.value
    orderRemarkDialog.value = true
  }

  function saveOrderRemark(): void {
    orderRemark.value = orderRemarkDraft.value.trim()
    orderRemarkDialog.value = false
  }

  return { orderRemarkDialog, orderRemarkDraft, openOrderRemark, saveOrderRemark }
}
