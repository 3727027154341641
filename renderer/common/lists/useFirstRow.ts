import { useTemplateRef, watch } from 'vue'

/** Scrolls the frame with this template ref back to its first row when another page or search is shown in it. */
export function useFirstRow(name: string, shown: () => unknown[]): void {
  const frame = useTemplateRef<HTMLElement>(name)
  watch(
    () => shown().join(),
    () => frame.value?.scrollTo(0, 0),
  )
}
