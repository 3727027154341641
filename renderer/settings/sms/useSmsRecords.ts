import { reactive } from 'vue'
import { getSmsLogs } from '../../api/sms'
import { usePagedList } from '../../common/lists/usePagedList'

export interface RecordFilters {
  mobile: string
  dates: [string, string] | null
}

const noFilters = (): RecordFilters => ({ mobile: '', dates: null })

/** The sent SMS, shared by the short and the complete list. Every read uses the filters as they are then. */
export function useSmsRecords() {
  const filters = reactive(noFilters())
  const list = usePagedList(({ page, limit }) => getSmsLogs(page, limit, filters.mobile, filters.dates ?? []), {
    limit: 10,
    failure: '短信记录加载失败',
  })

  function reset(): Promise<void> {
    Object.assign(filters, noFilters())
    return list.search()
  }

  return reactive({ filters, list, reset })
}
