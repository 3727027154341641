import type { DashboardReminder, DashboardSummary } from '../../../renderer/api/dashboard'
import { shiftDay, todayChina } from '../../../renderer/common/values/days'
import { catalogueOf } from '../catalogue/catalogue'
import { startOfDay } from '../days'
import { anyone, type Routes } from '../frame'
import { yuan } from '../money'
import type { Order } from '../orders/orders'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { moneyOf, ordersOf, type Span, total } from './books'
import { statusCounts } from './statusCounts'

const hour = 3600
const day = 24 * hour

export function dashboardRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/dashboard/summary', anyone, ({ account, query }): DashboardSummary => {
    const { id } = storeOf(state, account, Number(query.store_id))
    // A span ends before its `to`, and what happens in this second counts, too.
    const now = Math.floor(Date.now() / 1000) + 1
    const midnight = startOfDay(now)
    const counted = (span: Span) => ordersOf(state, [id], span).length
    const net = (span: Span) => {
      const { receipts, refunds } = moneyOf(state, [id], span)
      return yuan(total(receipts) - total(refunds))
    }
    const today = { from: midnight, to: now }
    const yesterday = { from: midnight - day, to: now - day }
    const inStore = state.orders.filter(({ store_id }) => store_id === id)
    const isIn = (...statuses: string[]) => inStore.filter(({ order_status }) => statuses.includes(order_status)).length
    const finance_visible = account.stores[id] !== 'STORE_STAFF'
    const end_date = todayChina()

    return {
      finance_visible,
      metrics: {
        today_order_count: { current: counted(today), previous_same_time: counted(yesterday) },
        ...(finance_visible && {
          today_net_receipts: { current: net(today), previous_same_time: net(yesterday) },
        }),
        processing_order_count: isIn('PROCESSING', 'PARTIAL_READY'),
        ready_order_count: isIn('READY'),
      },
      daily_trend: [6, 5, 4, 3, 2, 1, 0].map(ago => {
        const span = { from: midnight - ago * day, to: midnight - (ago - 1) * day }
        return {
          date: shiftDay(end_date, -ago),
          order_count: counted(span),
          ...(finance_visible && { net_receipts: net(span) }),
        }
      }),
      status_distribution: statusCounts(ordersOf(state, [id], { from: midnight - 6 * day, to: now })),
      range: { start_date: shiftDay(end_date, -6), end_date },
    }
  })

  admin.get('laundry/dashboard/reminders', anyone, ({ account, query }): { reminders: DashboardReminder[] } => {
    const { id, site_id } = storeOf(state, account, Number(query.store_id))
    const now = Date.now() / 1000
    const hoursFor = washingHours(state, site_id)
    const isOverdue = ({ create_time, items }: Order) =>
      create_time + Math.max(...items.map(({ service_item_id }) => hoursFor.get(service_item_id) ?? 0)) * hour < now
    const orders = state.orders.filter(({ store_id }) => store_id === id)
    const reminder = (code: DashboardReminder['code'], found: Order[]) => ({
      code,
      count: found.length,
      first_order_no: found[0]?.order_no ?? '',
    })
    return {
      reminders: [
        reminder(
          'ABNORMAL',
          orders.filter(({ order_status }) => order_status === 'ABNORMAL'),
        ),
        reminder(
          'OVERDUE_PROCESSING',
          orders.filter(order => /PROCESSING|PARTIAL_READY/.test(order.order_status) && isOverdue(order)),
        ),
        reminder('READY_OVER_24H', orders.filter(waitsLong)),
      ],
    }
  })
}

/** Whether the order has been ready for more than a day. */
export const waitsLong = ({ order_status, timeline }: Order) =>
  order_status === 'READY' && Math.max(...timeline.map(({ create_time }) => create_time)) < Date.now() / 1000 - day

const washingHours = (state: State, siteId: number) =>
  new Map(
    catalogueOf(state, siteId).services.map(({ id, default_duration, duration_unit }) => [
      id,
      (default_duration ?? 0) * (duration_unit === 'DAY' ? 24 : 1),
    ]),
  )
