import { createEventHook } from '@vueuse/core'
import { isRefusal } from '../../core/client'
import type { Drawer } from './useDrawer'
import type { ShownList } from './useShownList'

interface OrderChange {
  orderId: number
  /** Said when the order can't be read again. */
  warning?: string
  isPaid?: boolean
}

/** An order that has changed is read again wherever the desk shows it: in the list, the drawer, the pickup check. */
export function useChanges(list: ShownList, drawer: Drawer) {
  const changes = createEventHook<OrderChange>()
  changes.on(({ orderId, warning }) => {
    if (!drawer.shows(orderId)) return
    return drawer.order.data ? drawer.order.refresh(warning) : drawer.order.load()
  })

  /** For an order that a colleague has probably changed, as after a refusal. The list is read again, too. */
  function outdated(orderId: number): void {
    void list.refresh()
    void changes.trigger({ orderId })
  }

  async function attempt<Result>(orderId: number, act: () => Promise<Result>): Promise<Result> {
    try {
      return await act()
    } catch (error) {
      if (isRefusal(error)) outdated(orderId)
      throw error
    }
  }

  /** Loads the list again. The drawer reads its order again, too, or closes if the list doesn't hold it any more. */
  async function reloadWith(orderId: number): Promise<void> {
    await list.load()
    if (!drawer.shows(orderId)) return
    if (list.holds(orderId)) await drawer.order.load()
    else drawer.close()
  }

  return {
    attempt,
    outdated,
    reloadWith,
    /** Makes the drawer and the pickup check read the order again, if they show it. What they show stays meanwhile. */
    readAgain: changes.trigger,
    on: changes.on,
  }
}

export type Changes = ReturnType<typeof useChanges>
