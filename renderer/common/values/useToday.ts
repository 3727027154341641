import { useNow } from '@vueuse/core'
import { computed } from 'vue'
import { todayChina } from './days'

/** Today's date in China. It changes at midnight, also while the screen stays open. */
export function useToday() {
  const now = useNow({ interval: 30_000 })
  return computed(() => todayChina(now.value))
}
