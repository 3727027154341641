import { get } from '../core/client'

/** A factory's figures for some days, which are China's: 2026-01-15. */
export interface FactoryReportOverview {
  range: { start_date: string; end_date: string; as_of: number }
  metrics: Record<FactoryStage, { current: number; previous: number }>
  /** A row for every day. */
  trend: ({ date: string } & Record<FactoryStage, number>)[]
  /** At this moment. */
  current_work: { key: string; name: string; count: number }[]
  store_ranking: ({ store_name: string } & Record<FactoryStage, number>)[]
  wash_methods: { name: string; count: number }[]
  options: {
    partners: { id: number; store_id: number; store_name: string }[]
    stores: { id: number; store_name: string }[]
  }
}

export type FactoryStage = 'received' | 'completed' | 'outbound'

export interface FactoryReportQuery {
  factory_id: number
  start_date: string
  end_date: string
  /** 0: all. */
  partner_id: number
  store_id: number
}

export const getFactoryReportOverview = (query: FactoryReportQuery) =>
  get<FactoryReportOverview>('laundry/factory/report/overview', query)
