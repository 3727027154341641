import { get } from '../core/client'
import type { OrderStatus } from './orders'
import { withLists } from './whole'

/** Now, and yesterday at the same time. */
export interface SinceYesterday<Value> {
  current: Value
  previous_same_time: Value
}

/** A store's day. Amounts are yuan texts; they are missing for those who may not see the store's money. */
export interface DashboardSummary {
  finance_visible: boolean
  metrics: {
    today_order_count: SinceYesterday<number>
    today_net_receipts?: SinceYesterday<string>
    /** Includes orders that are partly ready. */
    processing_order_count: number
    ready_order_count: number
  }
  /** Seven days, the oldest first. */
  daily_trend: { date: string; order_count: number; net_receipts?: string | null }[]
  /** The orders of the same seven days, by their present status. */
  status_distribution: { status: OrderStatus; name: string; count: number }[]
  range: { start_date: string; end_date: string }
}

export interface DashboardReminder {
  code: 'ABNORMAL' | 'OVERDUE_PROCESSING' | 'READY_OVER_24H'
  count: number
  /** The earliest of them; may be empty. */
  first_order_no: string
}

export const getDashboardSummary = (storeId: number) =>
  get<DashboardSummary>('laundry/dashboard/summary', { store_id: storeId })
export const getDashboardReminders = async (storeId: number) =>
  withLists(
    await get<{ reminders: DashboardReminder[] }>('laundry/dashboard/reminders', { store_id: storeId }),
    'reminders',
  )
