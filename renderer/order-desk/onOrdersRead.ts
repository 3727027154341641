import { watch } from 'vue'
import type { LaundryOrder } from '../api/orders'
import type { OrderDesk } from './useOrderDesk'

/** Calls `act` with all orders that the drawer or the list has read. */
export function onOrdersRead(desk: OrderDesk, act: (orders: readonly LaundryOrder[]) => unknown): void {
  watch(
    () => desk.opened.data,
    order => order && act([order]),
  )
  watch(() => desk.orders.list.rows, act)
}
