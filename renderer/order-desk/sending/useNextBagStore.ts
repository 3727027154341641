import { defineStore } from 'pinia'
import { computed, ref, shallowRef, watch } from 'vue'
import { useNamedLoss } from '../../common/deeds/useLeaveQuestion'
import { useAuthStore } from '../../core/useAuthStore'
import { type SendSelection, without } from './selection'

/**
 * The garments chosen for the next bag. Clerks are interrupted by customers, also by those of another store, which has a
 * bag of its own. So the choice outlives the screen, and ends when the clerk signs out.
 */
export const useNextBagStore = defineStore('next-bag', () => {
  const auth = useAuthStore()
  /** Of all stores. */
  const chosen = shallowRef<SendSelection>([])
  const garments = computed<SendSelection>({
    get: () => chosen.value.filter(({ store_id }) => store_id === auth.currentStoreId),
    set: selection => (chosen.value = [...without(chosen.value, garments.value), ...selection]),
  })
  watch(
    () => auth.token,
    () => (chosen.value = []),
    { flush: 'sync' },
  )
  useNamedLoss(() => (chosen.value.length ? `“本次送厂”的 ${chosen.value.length} 件衣物尚未送厂。` : ''))

  return {
    garments,
    /** Takes out garments that are in a factory order. */
    takeOut: (gone: readonly { item_code: string }[]) => void (chosen.value = without(chosen.value, gone)),
    /** A factory order is being made or sent. */
    submitting: ref(false),
    /** How many scanned garments have no answer yet. They may lie in the bag already, so it isn't sent before. */
    awaited: ref(0),
  }
})
