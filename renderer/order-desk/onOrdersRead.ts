import { watch } from 'vue'
import type { LaundryOrder } from '../api/orders'
import type { OrderDesk } from './useOrderDesk'

/** Hands over what the drawer and the list have read. */
export function onOrdersRead(desk: OrderDesk, act: (orders: readonly LaundryOrder[]) => unknown): void {
  watch(
    () => desk.opened.data,
    order => order && act([order]),
  )
  watch(() => desk.orders.list.rows, act)
}
