import { expect, test, vi } from 'vitest'
import { client } from '../core/client'
import { getConveyor, getConveyorOptions, getConveyorSlots, inventoryConveyor, locateConveyorItem } from './conveyors'

const answer = (data: unknown) => vi.spyOn(client, 'get').mockResolvedValueOnce({ data: { data } } as never)

test('numbers that come as texts are numbers, and what is missing has its usual value', async () => {
  answer({ id: '7', store_id: '21', status: '1', total_slots: '80', slot_stats: { free: '5' } })
  const line = await getConveyor(7)
  expect(line).toMatchObject({ id: 7, status: 1, device_port: 0, category_ids: null, category_names: [] })
  expect(line.slot_stats).toMatchObject({ free: 5, bound: 0 })

  answer({ conveyors: [{ id: '7', store_id: '21', status: '1' }], stores: [] })
  expect(await getConveyorOptions()).toMatchObject({ conveyors: [{ id: 7, store_id: 21, status: 1 }], categories: [] })

  const location = { located: 0, item: { id: '9', store_id: '21' } }
  vi.spyOn(client, 'post').mockResolvedValueOnce({ data: { data: location } } as never)
  expect((await locateConveyorItem('L1:S102:LI1')).item).toMatchObject({ id: 9, store_id: 21 })

  vi.spyOn(client, 'post').mockResolvedValueOnce({ data: { data: { missing: null } } } as never)
  expect(await inventoryConveyor(7, [], '')).toEqual({ missing: [], unexpected: [], mismatch: [] })

  answer({ data: [{ id: '1', order_item_id: '15' }, { id: '2' }], total: 2 })
  const { data } = await getConveyorSlots(7, { page: 1, limit: 120, status: 0 })
  expect(data.map(({ order_item_id }) => order_item_id)).toEqual([15, null])
})

test.each([{ stores: [] }, null])('options without their lines fail: %o', async options => {
  answer(options)
  await expect(getConveyorOptions()).rejects.toThrow('输送线数据不完整')
})
