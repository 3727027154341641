import { get, type PageResult } from '../core/client'
import type { OrderStatus, PayType } from './orders'
import { withLists } from './whole'

export interface ReportQuery {
  /** China's days, both counted. */
  start_date: string
  end_date: string
  /** 0: all stores that the user manages. */
  store_id: number
}

/** This period and the one before. */
export interface Compared<Value> {
  current: Value
  previous: Value
}

interface Reported {
  /** When it was counted. */
  range: { as_of: number }
}

export interface StatusCount {
  status: OrderStatus
  name: string
  count: number
}

/** Amounts are yuan texts, days are listed the oldest first. */
export interface OverviewReport extends Reported {
  metrics: {
    order_count: Compared<number>
    net_receipts: Compared<string>
    new_member_count: Compared<number>
    item_count: Compared<number>
    order_receivable: Compared<string>
    gross_receipts: Compared<string>
    refund_amount: Compared<string>
  }
  income_trend: { date: string; previous_date: string; net_receipts: string; previous_net_receipts: string }[]
  order_status_distribution: StatusCount[]
  service_top10: { service_item_id: number; service_name: string; item_count: number }[]
  store_ranking: StoreRank[]
}

export interface StoreRank {
  store_id: number
  store_name: string
  order_count: number
  gross_receipts: string
  refund_amount: string
  net_receipts: string
}

export interface OrderReport extends Reported {
  metrics: OrderCounts & { cancellation_rate: number | string }
  daily_trend: ({ date: string } & OrderCounts)[]
  status_distribution: StatusCount[]
  source_distribution: { source: string; name: string; count: number }[]
  fulfillment_distribution: { fulfillment_type: string; name: string; count: number }[]
}

export interface OrderCounts {
  order_count: number
  valid_order_count: number
  canceled_order_count: number
  /** Garments that are washed. */
  item_count: number
}

export interface IncomeReport extends Reported {
  metrics: {
    gross_receipts: Compared<string>
    refund_amount: Compared<string>
    net_receipts: Compared<string>
    payment_count: Compared<number>
  }
  daily_trend: IncomeDay[]
  payment_method_distribution: ({ pay_type: PayType } & IncomeShare)[]
  payment_scene_distribution: ({ pay_scene: string } & IncomeShare)[]
}

export interface IncomeDay {
  date: string
  previous_date: string
  gross_receipts: string
  refund_amount: string
  net_receipts: string
  previous_net_receipts: string
  payment_count: number
  refund_count: number
}

export interface IncomeShare {
  name: string
  count: number
  amount: string
}

export interface MemberReport {
  metrics: { member_count: number; today_new_count: number; active_member_count: number; stored_balance: string }
  new_member_trend: { date: string; previous_date: string; current_count: number; previous_count: number }[]
  new_member_page: PageResult<NewMemberRow> & { per_page: number }
  range: { start_date: string; end_date: string; today: string; as_of: number }
}

/** Number, name and mobile may be empty. */
export interface NewMemberRow {
  member_id: number
  create_time: number
  member_no: string
  nickname: string
  mobile_masked: string
  register_store_name: string
  /** 1: normal. */
  status: number
  status_name: string
}

export const getReportOverview = async (query: ReportQuery) =>
  withLists(
    await get<OverviewReport>('laundry/report/overview', query),
    ...(['income_trend', 'order_status_distribution', 'service_top10', 'store_ranking'] as const),
  )
export const getOrderAnalysis = async (query: ReportQuery) =>
  withLists(
    await get<OrderReport>('laundry/report/orders', query),
    ...(['daily_trend', 'status_distribution', 'source_distribution', 'fulfillment_distribution'] as const),
  )
export const getIncomeAnalysis = async (query: ReportQuery) =>
  withLists(
    await get<IncomeReport>('laundry/report/income', query),
    ...(['daily_trend', 'payment_method_distribution', 'payment_scene_distribution'] as const),
  )
export const getMemberAnalysis = async (query: ReportQuery & { page: number; limit: number }) =>
  withLists(await get<MemberReport>('laundry/report/members', query), 'new_member_trend')
