import { computed, reactive } from 'vue'
import { useRoute } from 'vue-router'
import { getAccessibleStores } from '../../api/stores'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { useOrderList } from '../list/useOrderList'
import { useChanges } from './useChanges'
import { useDeskTabs } from './useDeskTabs'
import { useDialog } from './useDialog'
import { useDrawer } from './useDrawer'
import { usePayment } from './usePayment'
import { useShownList } from './useShownList'
import { useWork } from './useWork'

/**
 * What the tabs, the drawer and the dialogs of the order desk share. Each names the parts that it needs, such as
 * `Pick<OrderDesk, 'drawer' | 'payment'>`.
 */
export function useOrderDesk() {
  const { order_no } = useRoute().query
  const orderNo = typeof order_no === 'string' ? order_no : ''
  const auth = useAuthStore()
  const stores = useLoaded(getAccessibleStores, '')
  const orders = useOrderList(orderNo)

  const tabs = useDeskTabs()
  const dialog = useDialog()
  const drawer = useDrawer()
  const list = useShownList()
  const changes = useChanges(list, drawer)
  const work = useWork([
    () => tabs.shown,
    () => dialog.shown,
    () => drawer.isOpen && drawer.orderId,
    () => orders.list.applied,
    () => orders.status,
    () => orders.list.page,
  ])

  void stores.refresh('门店选项加载失败，仍可查看有权限的订单')

  return reactive({
    /** Until the stores are read, those of the login are offered: the filters beside them don't move. */
    stores: computed(() => stores.data ?? auth.accessibleStores),
    /** The order number in the address, given by the screen that the user comes from. */
    orderNo,
    /** The orders in the tab "洗衣订单", with its filters and the chosen ones. */
    orders,
    tabs,
    list,
    drawer,
    dialog,
    payment: usePayment(list, changes, work),
    changes,
    work,
  })
}

export type OrderDesk = ReturnType<typeof useOrderDesk>
