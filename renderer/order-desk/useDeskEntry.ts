import { watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import type { OrderDesk } from './useOrderDesk'

/** Other screens open the desk on a tab, an order or the pickup check. The route's query says so, and is read once. */
export function useDeskEntry(desk: OrderDesk): void {
  const { query } = useRoute()
  const router = useRouter()

  if (typeof query.tab === 'string') desk.showTab(query.tab)
  if (desk.tab !== 'orders') return

  if (query.scan === 'pickup' && desk.may('laundry_order_garment_qr_resolve', 'laundry_order_complete')) {
    desk.openDialog({ name: 'pickup' })
    void router.replace({ query: { ...query, scan: undefined } })
  }
  if (query.open_detail !== '1') return
  const id = Number(query.order_id)
  if (id > 0) return desk.openOrder({ id })
  watch(
    () => desk.orders.list.rows,
    rows => {
      const order = rows.find(({ order_no }) => order_no === desk.orderNo)
      // It doesn't open if the clerk has turned to something else meanwhile.
      if (order && desk.tab === 'orders' && !desk.drawerOpen && !desk.dialog) desk.openOrder(order)
    },
    { once: true },
  )
}
