import { onActivated, onMounted, useTemplateRef } from 'vue'

/**
 * Puts the cursor into a field as soon as its dialog or tab is shown, so that the clerk can type at once.
 * A dialog that opens first takes the focus itself, hence the wait.
 */
export function useCursor(name: string) {
  const field = useTemplateRef<{ focus: () => void }>(name)
  const focus = () => void setTimeout(() => field.value?.focus())
  onMounted(focus)
  onActivated(focus)
  return focus
}
