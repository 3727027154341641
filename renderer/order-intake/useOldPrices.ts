import { ref, watch, type Ref } from 'vue'
import type { CounterState } from './counterState'

/**
 * When the prices are read again over the garments in the basket: once the back-end or the member's level has shown that
 * they are old, but not under an open checkout, which has told the customer an amount. Another member or store has a
 * catalogue of its own, and an empty basket.
 */
export function useOldPrices({ memberId, member }: CounterState, isPaying: Ref<boolean>, refresh: () => unknown) {
  const areOld = ref(false)
  watch([isPaying, areOld], () => {
    if (isPaying.value || !areOld.value) return
    areOld.value = false
    void refresh()
  })
  const pricesAreOld = () => void (areOld.value = true)

  // A recharge can raise the member to another level, also one at another till.
  watch([memberId, () => member.value?.member_discount_percent], ([id], [formerId]) => {
    if (id && id === formerId) pricesAreOld()
  })

  return { pricesAreOld }
}
