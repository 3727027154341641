// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { nextTick, shallowReactive } from 'vue'
import { useGrowingRows } from './useGrowingRows'

test('a page grows to its last row, and so does one that a quiet refresh makes longer', async () => {
  const list = shallowReactive({ rows: [] as unknown[], loading: true })
  const shown = useGrowingRows(list)
  await nextTick()
  Object.assign(list, { rows: Array(30).fill({}), loading: false })
  await nextTick()
  expect(shown.value).toHaveLength(0)
  await vi.waitFor(() => expect(shown.value).toHaveLength(30))

  list.rows = Array(31).fill({})
  await nextTick()
  expect(shown.value).toHaveLength(31)
})
