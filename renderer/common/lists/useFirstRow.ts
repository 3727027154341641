import { useTemplateRef, watch } from 'vue'

/** For the frame that is called so in the template: another page or search in it is read from its first row. */
export function useFirstRow(name: string, shown: () => unknown[]): void {
  const frame = useTemplateRef<HTMLElement>(name)
  watch(
    () => shown().join(),
    () => frame.value?.scrollTo(0, 0),
  )
}
