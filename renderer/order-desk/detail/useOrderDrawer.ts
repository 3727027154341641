import { computed, reactive, shallowRef } from 'vue'
import type { LaundryOrderItem } from '../../api/orders'
import { cancelUnavailableReason, canRecordPayment, detailRackCandidates } from '../orderRules'
import type { OrderDesk } from '../useOrderDesk'
import { useConveyorItems } from './useConveyorItems'
import { useOrderActions } from './useOrderActions'
import { useOrderPapers } from './useOrderPapers'

/** The order in the drawer, and what can be done with it. */
export function useOrderDrawer(desk: OrderDesk) {
  const order = computed(() => desk.opened.data)
  const rackable = computed(() => (order.value ? detailRackCandidates(order.value) : []))
  const historyItem = shallowRef<LaundryOrderItem | null>(null)

  return reactive({
    desk,
    order,
    rackable,
    takesMoney: computed(() => !!order.value && canRecordPayment(order.value)),
    cancelUnavailableReason: computed(() => (order.value ? cancelUnavailableReason(order.value) : '正在加载订单详情')),
    conveyorItems: useConveyorItems(desk),
    actions: useOrderActions(desk),
    papers: useOrderPapers(desk),
    canPrint: computed(() => desk.may('laundry_print_order_data') || desk.may('laundry_pos_settings_print')),
    historyItem,
    openFactoryItemHistory: (item: LaundryOrderItem) => void (historyItem.value = item),
    closeHistory: () => void (historyItem.value = null),
  })
}

export type OrderDrawer = ReturnType<typeof useOrderDrawer>
