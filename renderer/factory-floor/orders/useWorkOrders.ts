import { computed, reactive } from 'vue'
import { type FactoryOrderStatus, getFactoryOrderOptions, getFactoryOrders } from '../../api/factory'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { secondsOfDays } from '../../common/values/time'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { useAuthStore } from '../../core/useAuthStore'
import { useCount } from '../useCount'

interface OrderFilters {
  status: FactoryOrderStatus | ''
  store: number | ''
  keyword: string
  dates: [Date, Date] | null
}

const noFilters = (): OrderFilters => ({ status: '', store: '', keyword: '', dates: null })
const counted = ['', 'SENT', 'PROCESSING', 'COMPLETED'] as const

/** The orders that stores have sent to the factory, filtered by store, state and day. */
export function useWorkOrders() {
  const auth = useAuthStore()
  const filters = reactive(noFilters())
  const list = usePagedList(
    async query => {
      if (auth.currentFactoryId <= 0) throw new Error('当前账号未分配可操作工厂')
      return getFactoryOrders({ ...query, factory_id: auth.currentFactoryId })
    },
    {
      limit: 10,
      failure: '工单加载失败，请稍后重试',
      filters() {
        const [created_from, created_to] = filters.dates ? secondsOfDays(filters.dates) : []
        return {
          status: filters.status || undefined,
          source_store_id: filters.store || undefined,
          keyword: filters.keyword || undefined,
          created_from,
          created_to,
        }
      },
    },
  )
  const counters = counted.map(status => ({
    status,
    counter: useCount(() =>
      getFactoryOrders({ page: 1, limit: 1, factory_id: auth.currentFactoryId, status: status || undefined }),
    ),
  }))
  // The choices of the filters. If they can't be read, the tabs still work.
  const options = useLoaded(() => getFactoryOrderOptions(), '')

  function count(): void {
    for (const { counter } of counters) {
      counter.clear()
      if (auth.currentFactoryId > 0) void counter.load()
    }
  }

  onWorkplaceChange(() => {
    options.clear()
    void options.load()
    void list.search()
    count()
  })

  return reactive({
    filters,
    list,
    options,
    counts: computed(() => new Map<string, number | null>(counters.map(one => [one.status, one.counter.value]))),
    chooseStatus(status: FactoryOrderStatus | ''): void {
      filters.status = status
      void list.search()
    },
    reset(): void {
      Object.assign(filters, noFilters())
      void list.search()
    },
    refresh(): Promise<void> {
      count()
      return list.load()
    },
  })
}

export type WorkOrders = ReturnType<typeof useWorkOrders>
