import { useElementSize } from '@vueuse/core'
import { computed, ref, type Ref } from 'vue'

/** How many rows are drawn beyond each edge, so that scrolling and the arrow keys find the next row. */
const margin = 1

/** The rows of a long grid that are in view: thousands of cards would take longer to draw than a clerk waits. */
export function useRowWindow(viewport: Ref<HTMLElement | null>, rowHeight: Ref<number>) {
  const { width, height } = useElementSize(viewport)
  const scrollTop = ref(0)
  const firstRow = computed(() => Math.max(0, Math.floor(scrollTop.value / rowHeight.value) - margin))
  const lastRow = computed(() => Math.ceil((scrollTop.value + height.value) / rowHeight.value) + margin)
  return { width, scrollTop, firstRow, lastRow }
}
