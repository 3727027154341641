import { createEventHook } from '@vueuse/core'
import { ElMessage } from 'element-plus'
import { computed, onScopeDispose, reactive, ref, shallowRef, type Ref } from 'vue'
import { useRoute } from 'vue-router'
import type { GarmentScanResult } from '../api/garments'
import { getOrderDetail, type LaundryOrder, type LaundryOrderDetail, type LaundryOrderItem } from '../api/orders'
import { getAccessibleStores } from '../api/stores'
import { useLoaded } from '../common/useLoaded'
import { isRefusal } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'
import { useOrderList } from './list/useOrderList'
import { settleDoubts } from './orderReminders'
import { canRecordPayment } from './orderRules'
import { useDeskTabs } from './useDeskTabs'
import { useNextView } from './useNextView'

/** The list of the shown tab, which is loaded again after a change. */
export interface ShownList {
  load: () => Promise<void>
  refresh: () => Promise<void>
  holds: (orderId: number) => boolean
}

/** The open dialog. There is one at a time, but the payment, which isn't among them, can open over the pickup check. */
export type DeskDialog =
  | { name: 'ready'; garment?: GarmentScanResult }
  | { name: 'pickup' }
  | { name: 'lookup' }
  | { name: 'rack' }
  | { name: 'phone'; order: LaundryOrder; item?: LaundryOrderItem }

type OrderId = Pick<LaundryOrder, 'id'>

/** What the tabs, the drawer and the dialogs of the order desk share. */
export function useOrderDesk() {
  const { order_no } = useRoute().query
  const orderNo = typeof order_no === 'string' ? order_no : ''
  const permissions = usePermissionStore()
  /** Whether the user has all of these permissions. */
  const may = (...keys: string[]) => permissions.hasAllPermissions(keys)

  const auth = useAuthStore()
  const stores = useLoaded(getAccessibleStores, '')
  const orders = useOrderList({ orderNo, mayAskForConveyors: () => may('laundry_conveyor_options') })

  const { tabs, tab, offers, showTab } = useDeskTabs(may)
  const shownList = shallowRef<ShownList | null>(null)
  const dialog = shallowRef<DeskDialog | null>(null)
  const paying = shallowRef<LaundryOrderDetail | null>(null)

  const drawerOpen = ref(false)
  const openedId = ref(0)
  const opened = useLoaded(() => getOrderDetail(openedId.value), '订单详情加载失败')
  const isOpen = (id: number) => drawerOpen.value && openedId.value === id

  const saving = ref(false)
  const batchSaving = ref(false)

  function openOrder({ id }: OrderId): void {
    if (!may('laundry_order_info')) return
    openedId.value = id
    drawerOpen.value = true
    opened.clear()
    void opened.load()
  }

  const { fetchFor, fetching, turnAway } = useNextView([
    tab,
    dialog,
    () => drawerOpen.value && openedId.value,
    () => orders.list.applied,
    () => orders.status,
    () => orders.list.page,
  ])

  const changes = createEventHook<{ orderId: number; warning?: string; isPaid?: boolean }>()
  changes.on(({ orderId, warning }) => {
    if (!isOpen(orderId)) return
    return opened.data ? opened.refresh(warning) : opened.load()
  })

  /** Makes the drawer and the pickup check read the order again, if they show it. What they show stays meanwhile. */
  const orderChanged = (orderId: number, warning?: string) => changes.trigger({ orderId, warning })

  /** Called after a refusal. Usually a colleague has changed the order, so the desk reads it again. */
  function refused(orderId: number): void {
    void shownList.value?.refresh()
    void orderChanged(orderId)
  }

  async function change<Result>(orderId: number, act: () => Promise<Result>): Promise<Result> {
    try {
      return await act()
    } catch (error) {
      if (isRefusal(error)) refused(orderId)
      throw error
    }
  }

  /** Loads the list again. The drawer reads its order again, too, or closes if the list doesn't hold it any more. */
  async function reloadWith(orderId: number): Promise<void> {
    await shownList.value?.load()
    if (!isOpen(orderId)) return
    if (shownList.value?.holds(orderId)) await opened.load()
    else drawerOpen.value = false
  }

  async function openPayment({ id }: OrderId): Promise<void> {
    const order = await fetchFor(`payment-${id}`, () => getOrderDetail(id), '订单收款信息加载失败')
    if (!order) return
    if (canRecordPayment(order)) {
      paying.value = order
      return
    }
    settleDoubts(order)
    ElMessage.warning('订单已无需补款，请刷新列表查看最新支付状态')
    void shownList.value?.load()
    void orderChanged(id)
  }

  function paid({ id }: OrderId): void {
    void shownList.value?.load()
    void changes.trigger({ orderId: id, warning: '支付已登记，请重新打开订单详情查看最新状态', isPaid: true })
  }

  /** Opens the dialog for taking photos with a phone, of the whole order or of one garment. */
  function openMobilePhoto(order: LaundryOrder, item?: LaundryOrderItem): void {
    if (may('laundry_order_item_image_add')) dialog.value = { name: 'phone', order, item }
  }

  function refreshAfterMobilePhoto({ id }: OrderId): void {
    dialog.value = null
    void shownList.value?.refresh()
    void orderChanged(id, '订单照片刷新失败，请重新打开详情查看')
  }

  /** Only one deed runs at a time, with all that it reads again. What is begun meanwhile is ignored. */
  async function alone(marker: Ref<boolean>, deed: () => Promise<unknown>): Promise<void> {
    if (saving.value || batchSaving.value) return
    marker.value = true
    try {
      await deed()
    } finally {
      marker.value = false
    }
  }

  /** The code of the garment that the tab "送厂代洗" shows first. */
  const sendFocusCode = ref('')

  function openSendForItem({ item_code }: LaundryOrderItem): void {
    sendFocusCode.value = item_code
    drawerOpen.value = false
    showTab('send')
  }

  /** Called by a tab with its list, which counts as shown until the tab is left. */
  function showList(list: ShownList): void {
    shownList.value = list
    onScopeDispose(() => {
      if (shownList.value === list) shownList.value = null
    })
  }

  void stores.refresh('门店选项加载失败，仍可查看有权限的订单')
  onScopeDispose(() => (drawerOpen.value = false))

  return reactive({
    may,
    /** Until the stores are read, those of the login are offered: the filters beside them don't move. */
    stores: computed(() => stores.data ?? auth.accessibleStores),
    orders,
    /** The order number in the address, given by the screen that the user comes from. */
    orderNo,
    tabs,
    tab,
    offers,
    showTab,
    sendFocusCode,
    openSendForItem,
    shownList,
    showList,
    dialog,
    openDialog: (next: DeskDialog) => void (dialog.value = next),
    closeDialog: () => void (dialog.value = null),
    paying,
    opened,
    openedId,
    drawerOpen,
    closeDrawer: () => void (drawerOpen.value = false),
    isOpen,
    openOrder,
    fetching,
    fetchFor,
    turnAway,
    openPayment,
    closePayment: () => void (paying.value = null),
    paid,
    openMobilePhoto,
    refreshAfterMobilePhoto,
    saving,
    batchSaving,
    saveAlone: (deed: () => Promise<unknown>) => alone(saving, deed),
    saveBatchAlone: (deed: () => Promise<unknown>) => alone(batchSaving, deed),
    refused,
    change,
    orderChanged,
    onOrderChanged: changes.on,
    reloadWith,
  })
}

export type OrderDesk = ReturnType<typeof useOrderDesk>
