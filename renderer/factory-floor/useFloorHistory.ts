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

/** The filters as the request sends them; empty ones are left out. */
export interface HistoryQuery extends PageQuery {
  keyword?: string
  customer_mobile?: string
  source_store_id?: number
  /** The first and the last second of the chosen days. */
  period?: [number, number]
}

interface SourceStore {
  id: number
  store_name: string
}

const noFilters = (): HistoryFilters => ({ keyword: '', mobile: '', store: '', dates: null })

/** The history of what came into the factory, or of what left it, with its filters. */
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
    keepRowsOnFailure: true,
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
    /** Called whenever the history is opened: reads it anew. */
    show,
    reset(): void {
      Object.assign(filters, noFilters())
      void list.search()
    },
    /** Called when the user changes factories, since other stores send to the new one. */
    clear(): void {
      filters.store = ''
      stores.clear()
      list.clear()
    },
  })
}

export type FloorHistory<Row> = ReturnType<typeof useFloorHistory<Row>>
