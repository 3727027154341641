import type { LaundryOrderDetail, OrderPageResult } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { places } from '../conveyors/conveyors'
import { pageOf, type Routes } from '../frame'
import type { State } from '../state'
import { mayCancel } from './cancellation'
import { type Order, orderOf, shownOrder } from './orders'

export function orderListRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/order', 'laundry_order_list', ({ account, query }): OrderPageResult => {
    const newestFirst = (one: Order, other: Order) => other.create_time - one.create_time
    const found = state.orders.filter(wanted(account, query)).reverse().sort(newestFirst)
    const status_counts: OrderPageResult['status_counts'] = { '': found.length }
    for (const { order_status } of found) status_counts[order_status] = (status_counts[order_status] ?? 0) + 1
    const page = pageOf(
      found.filter(({ order_status }) => !query.order_status || order_status === query.order_status),
      query,
    )
    const hanging = places(state)
    return { ...page, data: page.data.map(order => shownOrder(order, hanging)), status_counts }
  })
  admin.get('laundry/order/:id', 'laundry_order_info', ({ account, id }) =>
    orderDetail(state, account, orderOf(state, account, id)),
  )
}

/** Applies all filters except the status, since the matches are counted by status. */
function wanted({ stores }: Account, query: Record<string, string>): (order: Order) => boolean {
  const { customer_name = '', customer_mobile = '', order_no = '', keyword = '', process_mode } = query
  const [from, to] = [Number(query.start_time) || 0, Number(query.end_time) || Infinity]
  const store = Number(query.store_id) || 0
  return order =>
    Boolean(stores[order.store_id]) &&
    (!store || order.store_id === store) &&
    order.create_time >= from &&
    order.create_time <= to &&
    order.customer_name.includes(customer_name) &&
    order.customer_mobile.includes(customer_mobile) &&
    order.order_no.includes(order_no) &&
    [order.customer_name, order.customer_mobile, order.order_no].some(text => text.includes(keyword)) &&
    (process_mode !== 'FACTORY' || order.items.some(item => item.process_mode === 'FACTORY'))
}

const orderDetail = (state: State, account: Account, order: Order): LaundryOrderDetail => ({
  ...shownOrder(order, places(state)),
  remark: order.remark,
  can_cancel_order: mayCancel(account, order),
  can_manage_refund: account.stores[order.store_id] === 'OWNER',
  discounts: order.discounts,
  payments: order.payments,
  refunds: order.refunds,
  redemptions: order.redemptions,
  timeline: order.timeline,
})
