import type { PageQuery } from './usePagedList'
import type { PageResult } from '../core/client'

/** A list whole, page after page. */
export async function allRows<Row>(getPage: (query: PageQuery) => Promise<PageResult<Row>>): Promise<Row[]> {
  const rows: Row[] = []
  for (let page = 1; ; page++) {
    const { data, total } = await getPage({ page, limit: 100 })
    rows.push(...(data ?? []))
    if (!data?.length || rows.length >= Number(total)) return rows
  }
}
