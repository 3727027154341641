import { ElMessage } from 'element-plus'
import { ref, shallowRef, type ShallowUnwrapRef } from 'vue'
import type { PageResult } from '../core/client'
import { errorText } from './errorText'
import { useLatest } from './useLatest'

export interface PageQuery {
  page: number
  limit: number
}

export interface PagedListOptions<Filters> {
  limit?: number
  /** Shown for a failure that says nothing itself. */
  failure: string
  /** Filters that count from the next search on. What the request reads by itself counts at once. */
  filters?: () => Filters
  /** A failed load keeps the rows and shows a message, in place of an empty list with the failure's text. */
  keepRows?: boolean
}

/** One page of a list, loaded by the newest request only. The screen calls `search` or `load` to begin. */
export function usePagedList<Row, Filters extends object = object, More = unknown>(
  getPage: (query: PageQuery & Filters) => Promise<PageResult<Row> & More>,
  options: PagedListOptions<Filters>,
) {
  const rows = shallowRef<Row[]>([])
  const total = ref(0)
  const page = ref(1)
  const limit = ref(options.limit ?? 15)
  const failure = ref('')
  /** The newest page whole, for what it says beside its rows. A failure leaves it. */
  const answered = shallowRef<PageResult<Row> & More>()
  const { loading, latest } = useLatest()
  let applied = options.filters?.()

  async function load(target = page.value): Promise<void> {
    page.value = target
    failure.value = ''
    try {
      const answer = await latest(() => getPage({ ...(applied as Filters), page: target, limit: limit.value }))
      if (!answer) return
      answered.value = answer
      rows.value = answer.data ?? []
      total.value = Number(answer.total ?? 0)
      // Rows that went away can leave the page beyond the end.
      const lastPage = Math.max(1, Math.ceil(total.value / limit.value))
      if (rows.value.length === 0 && target > lastPage) await load(lastPage)
    } catch (error) {
      const text = errorText(error, options.failure)
      if (options.keepRows) {
        ElMessage.error(text)
        return
      }
      rows.value = []
      total.value = 0
      failure.value = text
    }
  }

  function search(): Promise<void> {
    applied = options.filters?.()
    return load(1)
  }

  function changeLimit(size: number): Promise<void> {
    limit.value = size
    return load(1)
  }

  return { rows, total, page, limit, loading, failure, answered, load, search, changeLimit }
}

/** As a screen holds it and hands it on: `reactive(usePagedList(…))`. */
export type PagedList<Row = unknown> = ShallowUnwrapRef<ReturnType<typeof usePagedList<Row>>>
