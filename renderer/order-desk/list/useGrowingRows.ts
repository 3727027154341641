import { useRafFn } from '@vueuse/core'
import { computed, ref, watch } from 'vue'
import type { PagedList } from '../../common/lists/usePagedList'

/** How many rows each frame adds: about as many as a screen shows. */
const portion = 12

/**
 * For lists whose rows are costly to draw: a new page begins with its first rows, and grows with every frame. When the
 * same page is read again, as after a deed, its rows change in place.
 */
export function useGrowingRows<Row>(list: Pick<PagedList<Row>, 'rows' | 'page' | 'turn'>) {
  const count = ref(Infinity)
  const placeNow = () => `${list.turn} ${list.page}`
  let place = placeNow()

  const { pause, resume } = useRafFn(
    () => {
      count.value += portion
      if (count.value < list.rows.length) return
      // No limit any more: read again, the page may have more rows.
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
      // The next frame shows the first rows.
      count.value = 0
      resume()
    },
  )

  return computed(() => list.rows.slice(0, count.value))
}
