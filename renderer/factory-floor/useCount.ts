import { reactive, ref } from 'vue'
import { useLatest } from '../common/useLatest'

/** How many records a request finds; null until it is known, and after a failure. The newest request counts. */
export function useCount(request: () => Promise<{ total: number }>) {
  const value = ref<number | null>(null)
  const { latest, drop } = useLatest()

  return reactive({
    value,
    async load(): Promise<void> {
      try {
        const page = await latest(request)
        if (page) value.value = page.total
      } catch {
        value.value = null
      }
    },
    clear(): void {
      drop()
      value.value = null
    },
  })
}
