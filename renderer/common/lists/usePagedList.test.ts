import { expect, test, vi } from 'vitest'
import { usePagedList, type PageQuery } from './usePagedList'

const shown = vi.hoisted(() => [] as string[])
vi.mock('element-plus', () => ({
  ElMessage: { error: (text: string) => shown.push(text), warning: (text: string) => shown.push(text) },
}))

test('shows the newest answer, and the last page when the wanted one is gone', async () => {
  let available = 40
  const getPage = vi.fn(async ({ page, limit, keyword }: PageQuery & { keyword: string }) => {
    const rows = Array.from({ length: available }, (_, row) => `${keyword}${row}`)
    return { data: rows.slice((page - 1) * limit, page * limit), total: available }
  })
  const form = { keyword: 'a' }
  const list = usePagedList(getPage, { limit: 10, failure: '加载失败', filters: () => ({ ...form }) })

  form.keyword = 'b'
  await Promise.all([list.load(1), list.load(4)])
  expect(list.rows[0]).toBe('a30')
  available = 15
  await list.load()
  expect([list.page, list.rows.length, list.total]).toEqual([2, 5, 15])
  const { turn } = list
  await list.search()
  expect([list.page, list.rows[0], list.turn]).toEqual([1, 'b0', turn + 1])
  await list.changeLimit(20)
  expect(list.rows).toHaveLength(15)
})

test('a failed load empties the list, or with keepRowsOnFailure keeps it and shows a message', async () => {
  const getPage = vi.fn().mockResolvedValue({ data: ['a'], total: 1 })
  for (const keepRowsOnFailure of [false, true]) {
    const list = usePagedList<string>(getPage, { failure: '加载失败', keepRowsOnFailure })
    await list.load()
    getPage.mockRejectedValueOnce(new Error(''))
    await list.load()
    expect([list.rows, list.failure]).toEqual(keepRowsOnFailure ? [['a'], ''] : [[], '加载失败'])
  }
  expect(shown).toEqual(['加载失败'])
})

test('a refresh keeps the rows, and becomes a load when one is under way', async () => {
  const answers = [
    Promise.resolve('a'),
    Promise.reject(new Error('')),
    new Promise(() => {}),
    Promise.reject(new Error('')),
  ]
  const getPage = () => answers.shift()!.then(row => ({ data: [row], total: 1 }))
  const onLoad = vi.fn()
  const list = usePagedList(getPage, { failure: '加载失败', onLoad })
  shown.length = 0
  await list.load()
  await list.refresh('刷新失败')
  expect([list.rows, list.failure, shown, onLoad.mock.calls.length]).toEqual([['a'], '', ['刷新失败'], 1])
  void list.load()
  await list.refresh('刷新失败')
  expect([list.rows, list.failure, list.loading, shown]).toEqual([[], '加载失败', false, ['刷新失败']])
})
