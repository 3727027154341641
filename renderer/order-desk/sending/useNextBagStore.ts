import { defineStore } from 'pinia'
import { computed, ref, shallowReactive } from 'vue'
import { useNamedLoss } from '../../common/deeds/useLeaveQuestion'
import { useAuthStore } from '../../core/useAuthStore'
import { type SendSelection, without } from './selection'

/**
 * The bag that is being filled. Customers come meanwhile, and colleagues who need the till: it outlives the screen, and
 * each person has one of their own in each store.
 */
export const useNextBagStore = defineStore('next-bag', () => {
  const auth = useAuthStore()
  const bags = shallowReactive(new Map<string, SendSelection>())
  /** Empty after signing out, which fits all bags: who then closes the window is told of each. */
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
    /** In everybody's bags. */
    total: computed(() => [...bags.values()].flat().length),
    /** What is in a factory order is in no bag any more, whoever filled it. */
    takeOut(gone: readonly { item_code: string }[]): void {
      for (const [key, bag] of bags) bags.set(key, without(bag, gone))
    },
    /** A factory order is being made or sent. */
    submitting: ref(false),
  }
})
