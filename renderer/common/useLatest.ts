import { getCurrentScope, onScopeDispose, ref } from 'vue'
import { useIsLeft } from './deeds/useIsLeft'

/**
 * For requests of one kind, of which only the newest counts: its answer, its failure and its end of loading.
 * An overtaken request settles with `undefined`, and so does one whose screen was left or that `drop` has dropped. Once
 * the screen was left, no new request begins.
 */
export function useLatest() {
  const loading = ref(false)
  let newest = 0
  const isLeft = useIsLeft()

  async function latest<T>(request: () => Promise<T>): Promise<T | undefined> {
    if (isLeft()) return undefined
    const number = ++newest
    loading.value = true
    try {
      const answer = await request()
      return number === newest ? answer : undefined
    } catch (error) {
      if (number === newest) throw error
      return undefined
    } finally {
      if (number === newest) loading.value = false
    }
  }

  function drop(): void {
    newest++
    loading.value = false
  }

  if (getCurrentScope()) onScopeDispose(drop)
  return { loading, latest, drop }
}
