import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef, type ShallowUnwrapRef } from 'vue'
import type { PageResult } from '../../core/client'
import { errorText } from '../values/errorText'
import { useLatest } from '../useLatest'

export interface PageQuery {
  page: number
  limit: number
}

export interface PagedListOptions<Filters> {
  limit?: number
  /** Shown for a failure that says nothing itself. */
  failure: string
  /** Filters that take effect with the next search, unlike what the request reads by itself. */
  filters?: () => Filters
  /** Called as a load begins, though not by a quiet `refresh`: to empty the selection, say. */
  onLoad?: () => void
  /** A failed load shows a message and keeps the rows and their page, instead of emptying the list. */
  keepRowsOnFailure?: boolean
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
  /** The newest answer as a whole, for what it says beside its rows. A failure doesn't clear it. */
  const answered = shallowRef<PageResult<Row> & More>()
  const { loading: reading, latest, drop } = useLatest()

  const isQuiet = ref(true)
  /** The filters in effect. */
  const applied = shallowRef(options.filters?.())
  /** The filters that the shown rows were found with. */
  const answeredFilters = shallowRef(applied.value)
  let shownPage = 1
  /** Goes up with each search and each turn of the page: lists then scroll back to their first row. */
  const turn = ref(0)

  /** Without an argument the same page is read again, as after a deed. */
  async function load(newPage?: number): Promise<void> {
    const target = newPage ?? page.value
    if (newPage) turn.value++
    isQuiet.value = false
    failure.value = ''
    page.value = target
    options.onLoad?.()
    await read(target, text => {
      if (options.keepRowsOnFailure && rows.value.length) {
        page.value = shownPage
        ElMessage.error(text)
        return
      }
      rows.value = []
      total.value = 0
      failure.value = text
    })
  }

  async function read(target: number, fail: (text: string) => void): Promise<void> {
    try {
      const query = { ...(applied.value as Filters), page: target, limit: limit.value }
      const answer = await latest(() => getPage(query))
      if (!answer) return
      // Rows that went away can leave the page beyond the end.
      const lastPage = Math.max(1, Math.ceil(answer.total / limit.value))
      if (!answer.data.length && target > lastPage) return await read(lastPage, fail)
      answered.value = answer
      answeredFilters.value = applied.value
      rows.value = answer.data
      total.value = answer.total
      page.value = shownPage = target
      failure.value = ''
      isQuiet.value = true
    } catch (error) {
      isQuiet.value = true
      fail(errorText(error, options.failure))
    }
  }

  return reactive({
    rows,
    total,
    page,
    turn,
    limit,
    loading: computed(() => reading.value && !isQuiet.value),
    /** A new search is under way, and the rows are still those of the one before. */
    searching: computed(() => reading.value && applied.value !== answeredFilters.value),
    failure,
    answered,
    applied,
    load,
    /**
     * Reads the page again while its rows stay; a failure only warns. During a load, or after one that failed, it is a
     * load itself.
     */
    refresh: (warning?: string) =>
      isQuiet.value && !failure.value ? read(page.value, text => void ElMessage.warning(warning ?? text)) : load(),
    search(): Promise<void> {
      // A new object each time: `searching` compares it, also where the request reads its filters by itself.
      applied.value = options.filters?.() ?? ({} as Filters)
      return load(1)
    },
    changeLimit(size: number): Promise<void> {
      limit.value = size
      return load(1)
    },
    /** For another store or record: nothing is shown, and what runs no longer counts. */
    clear(): void {
      drop()
      rows.value = []
      total.value = 0
      page.value = shownPage = 1
      failure.value = ''
      answered.value = undefined
      isQuiet.value = true
    },
  })
}

export type PagedList<Row = unknown> = ShallowUnwrapRef<ReturnType<typeof usePagedList<Row>>>
