import type { PageResult } from '../core/client'

/** Goes through a list's pages, in their order, until the row is found. */
export async function findRow<Row>(
  getPage: (page: number) => Promise<PageResult<Row>>,
  isMeant: (row: Row) => boolean,
): Promise<Row | undefined> {
  for (let page = 1, read = 0; ; page++) {
    const { data, total } = await getPage(page)
    const found = data.find(isMeant)
    read += data.length
    // Not every list says which page is its last.
    if (found || !data.length || read >= total) return found
  }
}
