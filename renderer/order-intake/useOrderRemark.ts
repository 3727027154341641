import { ref, watch } from 'vue'
import type { CounterState } from './counterState'

/** What the laundry should know about the whole order is written in a dialog, until the order is made. */
export function useOrderRemark({ createdOrder, orderRemark, items }: CounterState) {
  const orderRemarkDialog = ref(false)
  const openOrderRemark = () => {
    orderRemarkDialog.value = createdOrder.value === null
  }

  /** It was written for garments that are or were in the basket; over the empty basket it is for those to come. */
  let hasGarments = false
  watch(
    [orderRemark, items],
    ([text, { length }], [formerText]) => {
      hasGarments = length > 0 || (hasGarments && text === formerText)
    },
    { flush: 'sync' },
  )

  /** For another customer: what was written for garments that are gone isn't said of the next ones. */
  function endFormerRemark(): void {
    if (hasGarments && !items.value.length) orderRemark.value = ''
  }

  return { orderRemarkDialog, openOrderRemark, endFormerRemark }
}
