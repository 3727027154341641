import { computed, reactive } from 'vue'
import { getOperationLogs } from '../../api/operationLogs'
import { garmentCode } from '../../common/input/garmentCode'
import { dayStamp } from '../../common/values/time'
import { usePagedList } from '../../common/lists/usePagedList'
import { matchesClientFilters, moduleFragments, withoutSecrets, type PageFilters } from './logRules'

export interface LogFilters extends PageFilters {
  dates: [string, string] | null
  username: string
  type: string
}

/** The log of what users did in this site. */
export function useOperationLogs(isFactory: boolean) {
  const today = () => dayStamp(Date.now() / 1000)
  const initial = (): LogFilters => ({
    dates: [today(), today()],
    username: '',
    module: '',
    type: '',
    storeId: 0,
    keyword: '',
  })
  const filters = reactive(initial())
  const fragments = isFactory ? { ...moduleFragments, system: 'factory' } : moduleFragments

  const list = usePagedList(
    async ({ page, limit, dates, username, module, type }) => {
      const create_time = dates ? [`${dates[0]} 00:00:00`, `${dates[1]} 23:59:59`] : []
      const url = module && fragments[module]
      const answer = await getOperationLogs({ page, limit, username, type, url, create_time })
      return { ...answer, data: answer.data.map(withoutSecrets) }
    },
    { limit: 10, failure: '操作日志加载失败', filters: () => ({ ...filters, keyword: garmentCode(filters.keyword) }) },
  )
  void list.load()

  /** Empty while another page is loading. */
  const rows = computed(() =>
    list.loading ? [] : list.rows.filter(row => matchesClientFilters(row, list.applied ?? initial())),
  )

  function reset(): Promise<void> {
    Object.assign(filters, initial())
    return list.search()
  }

  return reactive({
    filters,
    list,
    rows,
    operators: computed(() => [...new Set(list.rows.map(({ username }) => username).filter(Boolean))]),
    /** Whether filters hide rows of this page, while other pages may hold more matches. */
    isPartial: computed(() => !list.loading && rows.value.length < list.rows.length && list.total > list.limit),
    reset,
  })
}
