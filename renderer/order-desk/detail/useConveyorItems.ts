import { computed, reactive, watch } from 'vue'
import { getOrderItemReadyOptions } from '../../api/garments'
import type { LaundryOrderItem } from '../../api/orders'
import { usePermissionStore } from '../../core/usePermissionStore'
import { aFewAtATime } from '../deeds'
import type { OrderDesk } from '../desk/useOrderDesk'
import { detailRackCandidates } from '../orderRules'

/**
 * The garments of the open order that belong on a conveyor line. The back-end is asked about each of them once while
 * the order is open. Without an answer a garment counts as one that doesn't belong there.
 */
export function useConveyorItems(drawer: OrderDesk['drawer']) {
  const { hasPermission } = usePermissionStore()
  const belongsOnLine = reactive(new Map<number, boolean>())
  const candidates = computed(() =>
    drawer.order.data && hasPermission('laundry_order_item_ready') ? detailRackCandidates(drawer.order.data) : [],
  )

  watch(
    () => drawer.orderId,
    () => belongsOnLine.clear(),
  )
  watch(candidates, items => {
    const orderId = drawer.orderId
    void aFewAtATime(
      items.filter(({ id }) => !belongsOnLine.has(id)),
      async ({ id }) => {
        if (!drawer.shows(orderId) || belongsOnLine.has(id)) return
        belongsOnLine.set(id, false)
        const options = await getOrderItemReadyOptions(id).catch(() => null)
        // The answer is kept even if the drawer was closed meanwhile: it may open with the same order again.
        if (drawer.orderId === orderId) belongsOnLine.set(id, !!options?.conveyors.length)
      },
    )
  })

  return { has: ({ id }: Pick<LaundryOrderItem, 'id'>) => belongsOnLine.get(id) ?? false }
}
