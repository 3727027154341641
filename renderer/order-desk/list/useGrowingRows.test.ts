// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { nextTick, shallowReactive } from 'vue'
import { useGrowingRows } from './useGrowingRows'

test('a new page grows to its last row, and a page that is read again keeps the rows that are seen', async () => {
  const list = shallowReactive({ rows: [] as unknown[], page: 1, turn: 0 })
  const shown = useGrowingRows(list)
  await nextTick()
  list.rows = Array(30).fill({})
  await nextTick()
  expect(shown.value).toHaveLength(0)
  await vi.waitFor(() => expect(shown.value).toHaveLength(30))

  list.rows = Array(31).fill({})
  await nextTick()
  expect(shown.value).toHaveLength(31)

  Object.assign(list, { rows: Array(30).fill({}), turn: 1 })
  await nextTick()
  expect(shown.value).toHaveLength(0)
})
