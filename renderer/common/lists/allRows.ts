import type { PageQuery } from './usePagedList'
import type { PageResult } from '../../core/client'

type GetPage<Row> = (query: PageQuery) => Promise<PageResult<Row>>

/** A list's rows, page after page, for as long as somebody asks for the next one. */
async function* eachRow<Row>(getPage: GetPage<Row>): AsyncGenerator<Row, void> {
  for (let page = 1, read = 0; ; page++) {
    const { data, total } = await getPage({ page, limit: 100 })
    yield* data
    read += data.length
    // Not every list says which page is its last, or how many rows it has.
    if (!data.length || (total && read >= total)) return
  }
}

export async function allRows<Row>(getPage: GetPage<Row>): Promise<Row[]> {
  const rows: Row[] = []
  for await (const row of eachRow(getPage)) rows.push(row)
  return rows
}

/** Reads no further page once the row is found. */
export async function findRow<Row>(getPage: GetPage<Row>, isMeant: (row: Row) => boolean): Promise<Row | undefined> {
  for await (const row of eachRow(getPage)) if (isMeant(row)) return row
  return undefined
}
