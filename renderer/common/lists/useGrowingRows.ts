import { useRafFn } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import type { PagedList } from './usePagedList'

/** As many as a screen shows. */
const portion = 12

/**
 * The rows of a list whose rows are costly: a new page is on the screen as soon as its first ones are, and grows with
 * every picture. A quiet refresh changes the rows in their places.
 */
export function useGrowingRows<Row>(list: Pick<PagedList<Row>, 'rows' | 'loading'>) {
  const count = ref(Infinity)
  let isNewPage = true
  watch(
    () => list.loading,
    isLoading => (isNewPage ||= isLoading),
  )

  const { pause, resume } = useRafFn(
    () => {
      count.value += portion
      if (count.value < list.rows.length) return
      // A quiet refresh can bring more.
      count.value = Infinity
      pause()
    },
    { immediate: false },
  )
  watch(
    () => list.rows,
    () => {
      if (!isNewPage) return
      isNewPage = false
      // The next picture brings the first ones.
      count.value = 0
      resume()
    },
  )

  return computed(() => list.rows.slice(0, count.value))
}
