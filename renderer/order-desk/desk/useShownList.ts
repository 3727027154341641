import { onScopeDispose } from 'vue'

export interface ShownList {
  load: () => Promise<void>
  refresh: () => Promise<void>
  holds: (orderId: number) => boolean
}

/** The list of the shown tab, if it lists orders. It is loaded again after a change. */
export function useShownList() {
  let shown: ShownList | null = null

  return {
    load: async () => shown?.load(),
    refresh: async () => shown?.refresh(),
    holds: (orderId: number) => !!shown?.holds(orderId),
    /** Called by a tab with its list, which counts as shown until the tab is left. */
    show(list: ShownList): void {
      shown = list
      onScopeDispose(() => {
        if (shown === list) shown = null
      })
    },
  }
}
