import { onScopeDispose, reactive, ref } from 'vue'
import { getOrderDetail, type LaundryOrder } from '../../api/orders'
import { useLoaded } from '../../common/useLoaded'
import { usePermissionStore } from '../../core/usePermissionStore'

/** Which order the drawer shows, and whether it is open. */
export function useDrawer() {
  const { hasPermission } = usePermissionStore()
  const isOpen = ref(false)
  const orderId = ref(0)
  const order = useLoaded(() => getOrderDetail(orderId.value), '订单详情加载失败')

  function open({ id }: Pick<LaundryOrder, 'id'>): void {
    if (!hasPermission('laundry_order_info')) return
    orderId.value = id
    isOpen.value = true
    order.clear()
    void order.load()
  }

  const close = () => void (isOpen.value = false)
  onScopeDispose(close)

  return reactive({
    isOpen,
    orderId,
    order,
    open,
    close,
    shows: (id: number) => isOpen.value && orderId.value === id,
  })
}

export type Drawer = ReturnType<typeof useDrawer>
