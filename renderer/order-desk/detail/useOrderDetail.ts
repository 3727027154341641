import { computed, reactive, shallowRef } from 'vue'
import type { LaundryOrderItem } from '../../api/orders'
import { usePermissionStore } from '../../core/usePermissionStore'
import type { OrderDesk } from '../desk/useOrderDesk'
import { cancelUnavailableReason, canRecordPayment, detailRackCandidates } from '../orderRules'
import { useConveyorItems } from './useConveyorItems'
import { useOrderActions } from './useOrderActions'
import { useOrderPapers } from './useOrderPapers'

/** The order in the drawer, and what can be done with it. */
export function useOrderDetail(desk: OrderDesk) {
  const { hasPermission } = usePermissionStore()
  const order = computed(() => desk.drawer.order.data)
  const rackable = computed(() => (order.value ? detailRackCandidates(order.value) : []))
  const historyItem = shallowRef<LaundryOrderItem | null>(null)

  /** Goes to the tab "送厂代洗", which then searches for this garment. */
  function openSendForItem({ item_code }: LaundryOrderItem): void {
    // The second click of a double click comes when the tab has taken the code. It would be kept for the next visit.
    if (!desk.drawer.isOpen) return
    desk.tabs.sendFocusCode = item_code
    desk.drawer.close()
    desk.tabs.show('send')
  }

  return reactive({
    work: desk.work,
    payment: desk.payment,
    openPhone: desk.dialog.openPhone,
    maySend: computed(() => desk.tabs.offers('send')),
    openSendForItem,
    order,
    rackable,
    takesMoney: computed(() => !!order.value && canRecordPayment(order.value)),
    cancelUnavailableReason: computed(() => (order.value ? cancelUnavailableReason(order.value) : '正在加载订单详情')),
    conveyorItems: useConveyorItems(desk.drawer),
    actions: useOrderActions(desk),
    papers: useOrderPapers(desk.work),
    canPrint: computed(() => hasPermission('laundry_print_order_data') || hasPermission('laundry_pos_settings_print')),
    historyItem,
    openFactoryItemHistory: (item: LaundryOrderItem) => void (historyItem.value = item),
    closeHistory: () => void (historyItem.value = null),
  })
}

export type OrderDetail = ReturnType<typeof useOrderDetail>
