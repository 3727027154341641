// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { getWarehouseBalances, type StockBalance, updateWarehouseItem } from '../api/stock'
import { ApiError } from '../core/client'
import { inputOf, itemWriter } from './stockItems'

vi.mock('../api/stock', () => ({
  createWarehouseItem: vi.fn(),
  getWarehouseBalances: vi.fn(),
  updateWarehouseItem: vi.fn(),
}))

const clip = {
  id: 7,
  category_id: 1,
  item_code: 'JZ-1',
  name: '裤夹',
  unit: '个',
  default_warning_qty: '5.000',
  status: 1,
}

test('after a lost answer an item is found by its new code, and a deleted one isn’t written over another', async () => {
  let stored: object = { ...clip, name: '裤夹（大）' }
  vi.mocked(getWarehouseBalances).mockImplementation(async (_, page, limit, { keyword } = {}) => {
    const data = [stored as StockBalance].filter(({ item_code }) => item_code === keyword)
    return { data, total: data.length, page, limit }
  })
  vi.mocked(updateWarehouseItem).mockImplementation(async (id, body) => {
    stored = { ...body, id }
    throw new ApiError('网络连接失败')
  })
  const opened = clip as StockBalance
  const write = itemWriter(21, opened)
  await write({ ...inputOf(opened), item_code: 'JZ-2', default_warning_qty: '5' })
  // Saved again with the old row still on the screen: the name that a colleague has given stays.
  await write({ ...inputOf(opened), item_code: 'JZ-2', default_warning_qty: '6' })
  expect(stored).toMatchObject({ id: 7, name: '裤夹（大）', item_code: 'JZ-2', default_warning_qty: '6' })

  stored = { ...clip, id: 8 }
  await expect(write(inputOf(opened))).rejects.toThrow('该商品已在别处修改或删除')
  expect(updateWarehouseItem).toHaveBeenCalledTimes(2)
})
