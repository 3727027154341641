import { watch } from 'vue'
import type { LaundryOrder } from '../../api/orders'
import type { OrderDesk } from './useOrderDesk'

/** Calls `act` with all orders that the drawer or the list has read. */
export function onOrdersRead(
  desk: Pick<OrderDesk, 'drawer' | 'orders'>,
  act: (orders: readonly LaundryOrder[]) => unknown,
): void {
  watch(
    () => desk.drawer.order.data,
    order => order && act([order]),
  )
  watch(() => desk.orders.list.rows, act)
}
