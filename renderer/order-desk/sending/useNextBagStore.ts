import { defineStore } from 'pinia'
import { ref, shallowRef, watch } from 'vue'
import { useNamedLoss } from '../../common/deeds/useLeaveQuestion'
import { useAuthStore } from '../../core/useAuthStore'
import { type SendSelection, without } from './selection'

/**
 * The garments chosen for the next bag. Clerks are interrupted by customers, so the choice outlives the screen. It ends
 * when the clerk signs out or chooses another store.
 */
export const useNextBagStore = defineStore('next-bag', () => {
  const auth = useAuthStore()
  const garments = shallowRef<SendSelection>([])
  watch(
    () => [auth.token, auth.currentStoreId],
    () => (garments.value = []),
    { flush: 'sync' },
  )
  useNamedLoss(() => (garments.value.length ? `“本次送厂”的 ${garments.value.length} 件衣物尚未送厂。` : ''))

  return {
    garments,
    /** Takes out garments that are in a factory order. */
    takeOut: (gone: readonly { item_code: string }[]) => void (garments.value = without(garments.value, gone)),
    /** A factory order is being made or sent. */
    submitting: ref(false),
    /** How many scanned garments have no answer yet. They may lie in the bag already, so it isn't sent before. */
    awaited: ref(0),
  }
})
