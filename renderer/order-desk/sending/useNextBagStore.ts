import { defineStore } from 'pinia'
import { computed, ref, shallowReactive } from 'vue'
import { useNamedLoss } from '../../common/deeds/useLeaveQuestion'
import { useAuthStore } from '../../core/useAuthStore'
import { type SendSelection, without } from './selection'

/**
 * The garments chosen for the next bag. Clerks are interrupted by customers, and by colleagues who need the till. So
 * the choice outlives the screen, and each person has one of their own in each store.
 */
export const useNextBagStore = defineStore('next-bag', () => {
  const auth = useAuthStore()
  const bags = shallowReactive(new Map<string, SendSelection>())
  /**
   * The beginning of this person's keys in `bags`. After signing out it fits all of them: whoever closes the window
   * then is told of every bag.
   */
  const person = computed(() => (auth.isAuthenticated ? `${auth.siteId}:${auth.user.uid}:` : ''))
  const garments = computed({
    get: () => bags.get(person.value + auth.currentStoreId) ?? [],
    set: selection => void bags.set(person.value + auth.currentStoreId, selection),
  })

  useNamedLoss(
    () => {
      const own = [...bags].flatMap(([key, bag]) => (key.startsWith(person.value) ? bag : []))
      return own.length ? `“本次送厂”的 ${own.length} 件衣物尚未送厂。` : ''
    },
    { onlyByClosing: true },
  )

  return {
    garments,
    /** How many garments are in everybody's bags. */
    total: computed(() => [...bags.values()].flat().length),
    /** Takes garments that are in a factory order out of all bags. */
    takeOut(gone: readonly { item_code: string }[]): void {
      for (const [key, bag] of bags) bags.set(key, without(bag, gone))
    },
    /** A factory order is being made or sent. */
    submitting: ref(false),
    /** How many scanned garments have no answer yet. They may lie in the bag already, so it isn't sent before. */
    awaited: ref(0),
  }
})
