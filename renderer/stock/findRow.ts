import type { PageResult } from '../core/client'

/** Goes through a list's pages, in their order, until the row is found. */
export async function findRow<Row>(
  getPage: (page: number) => Promise<PageResult<Row>>,
  isMeant: (row: Row) => boolean,
): Promise<Row | undefined> {
  for (let page = 1, last = 1; page <= last; page++) {
    const answer = await getPage(page)
    const found = answer.data.find(isMeant)
    if (found) return found
    last = answer.last_page ?? 1
  }
  return undefined
}
