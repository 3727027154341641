import { useRafFn } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import type { PagedList } from './usePagedList'

/** As many as a screen shows. */
const portion = 12

/**
 * The rows of a list whose rows are costly: a new page is on the screen as soon as its first ones are, and grows with
 * every picture. Read again, as after a deed, the rows change in their places.
 */
export function useGrowingRows<Row>(list: Pick<PagedList<Row>, 'rows' | 'page' | 'turn'>) {
  const count = ref(Infinity)
  const placeNow = () => `${list.turn} ${list.page}`
  let place = placeNow()

  const { pause, resume } = useRafFn(
    () => {
      count.value += portion
      if (count.value < list.rows.length) return
      // Read again, there can be more.
      count.value = Infinity
      pause()
    },
    { immediate: false },
  )
  watch(
    () => list.rows,
    (_, former) => {
      if (former.length && place === placeNow()) return
      place = placeNow()
      // The next picture brings the first ones.
      count.value = 0
      resume()
    },
  )

  return computed(() => list.rows.slice(0, count.value))
}
