import { nextTick, ref, shallowRef, type Component } from 'vue'

/** A dialog whose code is loaded when it is first opened. */
export function useLazyDialog<Dialog extends { open(): void }>(load: () => Promise<{ default: Component }>) {
  const component = shallowRef<Component>()
  const dialog = ref<Dialog>()

  async function whenLoaded(act: (dialog: Dialog) => void): Promise<void> {
    component.value ??= (await load()).default
    await nextTick()
    if (dialog.value) act(dialog.value as Dialog)
  }

  return { component, dialog, whenLoaded, open: () => whenLoaded(opened => opened.open()) }
}
