import { useNow } from '@vueuse/core'
import { computed } from 'vue'
import { todayChina } from './days'

/** Today's date in China. It changes at midnight, or `late` milliseconds later, also while the screen stays open. */
export function useToday(late = 0) {
  const now = useNow({ interval: 30_000 })
  return computed(() => todayChina(now.value.getTime() - late))
}

/**
 * Today's date, but ten minutes late. For what is read again with the new day: a back-end whose clock is behind would
 * answer for yesterday, or refuse the day.
 */
export const useTodayEverywhere = () => useToday(10 * 60_000)
