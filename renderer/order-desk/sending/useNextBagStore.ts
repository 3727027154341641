import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'
import type { SendSelection } from './selection'

/** The bag that is being filled. Customers come meanwhile, so it outlives the screen. */
export const useNextBagStore = defineStore('next-bag', () => ({
  garments: shallowRef<SendSelection>([]),
  /** A factory order is being made or sent. */
  submitting: ref(false),
}))
