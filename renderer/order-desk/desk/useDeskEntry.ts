import { watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { usePermissionStore } from '../../core/usePermissionStore'
import type { OrderDesk } from './useOrderDesk'

/** Other screens open the desk on a tab, an order or the pickup check. The route's query says so, and is read once. */
export function useDeskEntry(desk: OrderDesk): void {
  const { query } = useRoute()
  const router = useRouter()
  const { hasAllPermissions } = usePermissionStore()

  if (typeof query.tab === 'string') desk.tabs.show(query.tab)
  if (desk.tabs.shown !== 'orders') return

  if (query.scan === 'pickup' && hasAllPermissions(['laundry_order_garment_qr_resolve', 'laundry_order_complete'])) {
    desk.dialog.open({ name: 'pickup' })
    void router.replace({ query: { ...query, scan: undefined } })
  }
  if (query.open_detail !== '1') return
  const id = Number(query.order_id)
  if (id > 0) return desk.drawer.open({ id })
  watch(
    () => desk.orders.list.rows,
    rows => {
      const order = rows.find(({ order_no }) => order_no === desk.orderNo)
      // It doesn't open if the clerk has turned to something else meanwhile.
      if (order && desk.tabs.shown === 'orders' && !desk.drawer.isOpen && !desk.dialog.shown) desk.drawer.open(order)
    },
    { once: true },
  )
}
