import { nextTick, shallowRef } from 'vue'

/**
 * A dialog whose code is loaded when it is first used: `<component :is="x.component.value" :ref="x.dialog" />` in the
 * template, `x.use(dialog => dialog.open())` to open it.
 */
export function useLazyDialog<Dialog extends abstract new (...args: never) => unknown>(
  load: () => Promise<{ default: Dialog }>,
) {
  const component = shallowRef<Dialog>()
  const dialog = shallowRef<InstanceType<Dialog>>()

  async function use(act: (dialog: InstanceType<Dialog>) => unknown): Promise<void> {
    component.value ??= (await load()).default
    await nextTick()
    if (dialog.value) await act(dialog.value)
  }

  return { component, dialog, use }
}
