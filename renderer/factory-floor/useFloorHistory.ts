import { reactive } from 'vue'
import { garmentCode } from '../common/input/garmentCode'
import { secondsOfDays } from '../common/values/time'
import { useLoaded } from '../common/useLoaded'
import { type PageQuery, usePagedList } from '../common/lists/usePagedList'
import type { PageResult } from '../core/client'

export interface HistoryFilters {
  keyword: string
  mobile: string
  store: number | ''
  dates: [Date, Date] | null
}

/** What is set; the rest isn't sent. */
export interface HistoryQuery extends PageQuery {
  keyword?: string
  customer_mobile?: string
  source_store_id?: number
  /** The first and the last second. */
  period?: [number, number]
}

interface SourceStore {
  id: number
  store_name: string
}

const noFilters = (): HistoryFilters => ({ keyword: '', mobile: '', store: '', dates: null })

/** What has come into the factory, or left it. */
export function useFloorHistory<Row>({
  getPage,
  getStores,
  limit,
  failure,
}: {
  getPage: (query: HistoryQuery) => Promise<PageResult<Row>>
  getStores: () => Promise<{ source_stores?: SourceStore[] }>
  limit: number
  failure: string
}) {
  const filters = reactive(noFilters())
  const stores = useLoaded(getStores, '来源门店加载失败')
  const list = usePagedList(getPage, {
    limit,
    failure,
    keepRows: true,
    filters: (): Omit<HistoryQuery, keyof PageQuery> => ({
      keyword: garmentCode(filters.keyword) || undefined,
      customer_mobile: filters.mobile || undefined,
      source_store_id: filters.store || undefined,
      period: filters.dates ? secondsOfDays(filters.dates) : undefined,
    }),
  })

  function show(): void {
    void stores.refresh()
    void list.search()
  }

  return reactive({
    filters,
    stores,
    list,
    /** Afresh, each time it is looked at. */
    show,
    reset(): void {
      Object.assign(filters, noFilters())
      void list.search()
    },
    /** For another factory, whose stores are others. */
    leave(): void {
      filters.store = ''
      stores.clear()
      list.clear()
    },
  })
}

export type FloorHistory<Row> = ReturnType<typeof useFloorHistory<Row>>
