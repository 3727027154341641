import { expect, test } from 'vitest'
import { allRows, findRow } from './allRows'

test('a row is found on any page, and no page is read after it', async () => {
  const read: number[] = []
  const getPage = async ({ page }: { page: number }) => {
    read.push(page)
    return { data: [page * 10, page * 10 + 1], total: 6 }
  }
  expect(await findRow(getPage, row => row === 21)).toBe(21)
  expect(await findRow(getPage, row => row === 99)).toBeUndefined()
  expect(read).toEqual([1, 2, 1, 2, 3])

  const pages = [[1, 2], [3], []]
  expect(await allRows(async ({ page }) => ({ data: pages[page - 1]!, total: 0 }))).toEqual([1, 2, 3])
})
