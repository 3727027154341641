import { computed, reactive, watch } from 'vue'
import { getOrderItemReadyOptions } from '../../api/garments'
import type { LaundryOrderItem } from '../../api/orders'
import { aFewAtATime } from '../deeds'
import { detailRackCandidates } from '../orderRules'
import type { OrderDesk } from '../useOrderDesk'

/**
 * The garments of the open order that belong on a conveyor line. The back-end is asked about each of them once while
 * the order is open. Without an answer a garment counts as one that doesn't belong there.
 */
export function useConveyorItems(desk: OrderDesk) {
  const takenByLine = reactive(new Map<number, boolean>())
  const candidates = computed(() =>
    desk.opened.data && desk.may('laundry_order_item_ready') ? detailRackCandidates(desk.opened.data) : [],
  )

  watch(
    () => desk.openedId,
    () => takenByLine.clear(),
  )
  watch(candidates, items => {
    const orderId = desk.openedId
    void aFewAtATime(
      items.filter(({ id }) => !takenByLine.has(id)),
      async ({ id }) => {
        if (!desk.isOpen(orderId) || takenByLine.has(id)) return
        takenByLine.set(id, false)
        const options = await getOrderItemReadyOptions(id).catch(() => null)
        // The answer is kept even if the drawer was closed meanwhile: it may open with the same order again.
        if (desk.openedId === orderId) takenByLine.set(id, !!options?.conveyors.length)
      },
    )
  })

  return { has: ({ id }: Pick<LaundryOrderItem, 'id'>) => takenByLine.get(id) ?? false }
}
