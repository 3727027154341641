import { beforeEach, expect, test, vi } from 'vitest'
import { batchMarkOrderItemsReady, markOrderItemReady, type GarmentScanResult } from '../api/garments'
import { completeLaundryOrder, getOrderDetail, type LaundryOrderDetail } from '../api/orders'
import { ApiError } from '../core/client'
import { completeOrder, rackAll, rackGarment } from './deeds'
import { takeOwedTag } from './garmentTags'
import { testItem, testOrder } from './testOrder'

vi.mock('../api/garments')
vi.mock('../api/orders')

const lost = new ApiError('网络连接失败')
const refused = new ApiError('订单状态已变化', 409, {}, 200)
const garment = { item_id: 1, order_id: 7 } as GarmentScanResult
const place = { remark: '已放入普通待取区' }

const theOrderIs = (facts: Partial<LaundryOrderDetail>) => vi.mocked(getOrderDetail).mockResolvedValue(testOrder(facts))
const ready = { items: [testItem({ item_status: 'READY' })] }

beforeEach(() => vi.resetAllMocks())

test.each([
  { happens: 'the answer is lost, the order is completed', error: lost, order_status: 'COMPLETED', done: true },
  {
    happens: 'the second try is refused, since the first one had done it',
    error: refused,
    order_status: 'COMPLETED',
    done: true,
  },
  { happens: 'the answer is lost, and nothing was done', error: lost, order_status: 'READY', done: false },
  { happens: 'it is refused', error: refused, order_status: 'READY', done: false },
] as const)('$happens: done $done', async ({ error, order_status, done }) => {
  vi.mocked(completeLaundryOrder).mockRejectedValue(error)
  theOrderIs({ order_status })
  expect(await completeOrder(7).then(Boolean, () => false)).toBe(done)
})

test('a garment gets its tag once, however late it is known to be ready', async () => {
  vi.mocked(markOrderItemReady).mockRejectedValueOnce(lost)
  theOrderIs(ready)
  expect(await rackGarment(garment, place)).toMatchObject({ isNew: false, needsTag: true })

  // The first try takes effect only after the order was read, so the second one changes nothing.
  vi.mocked(markOrderItemReady).mockRejectedValueOnce(lost)
  theOrderIs({})
  await expect(rackGarment(garment, place)).rejects.toBe(lost)
  // An order that is read before the second answer mustn't print the tag as well.
  vi.mocked(markOrderItemReady).mockImplementationOnce(async () => {
    expect(takeOwedTag(1)).toBe(false)
    return { storage_mode: 'CONVEYOR', item_changed: false }
  })
  expect(await rackGarment(garment, place)).toMatchObject({ needsTag: true })
  // A colleague has done it, and has printed the tag.
  vi.mocked(markOrderItemReady).mockResolvedValue({ storage_mode: 'CONVEYOR', item_changed: false })
  expect(await rackGarment(garment, place)).toMatchObject({ isNew: false, needsTag: false })

  vi.mocked(markOrderItemReady).mockRejectedValueOnce(lost)
  await expect(rackGarment(garment, place)).rejects.toBe(lost)
  vi.mocked(markOrderItemReady).mockRejectedValue(refused)
  theOrderIs(ready)
  expect(await rackGarment(garment, place)).toMatchObject({ needsTag: true })
  await expect(rackGarment(garment, place)).rejects.toBe(refused)

  // The list has shown it ready meanwhile, and had its tag printed.
  vi.mocked(markOrderItemReady).mockRejectedValueOnce(lost)
  theOrderIs({})
  await expect(rackGarment(garment, place)).rejects.toBe(lost)
  expect(takeOwedTag(1)).toBe(true)
  theOrderIs(ready)
  expect(await rackGarment(garment, place)).toMatchObject({ isNew: false, needsTag: false })

  // The garment is placed again before the first try has failed.
  const other = { ...garment, item_id: 2 }
  theOrderIs({})
  vi.mocked(markOrderItemReady).mockRejectedValueOnce(lost)
  const first = rackGarment(other, place)
  vi.mocked(markOrderItemReady).mockImplementationOnce(async () => {
    await expect(first).rejects.toBe(lost)
    expect(takeOwedTag(2)).toBe(false)
    return { storage_mode: 'CONVEYOR', item_changed: true }
  })
  expect(await rackGarment(other, place)).toMatchObject({ needsTag: true })

  // The first try fails only when the second one has its answer.
  const third = { ...garment, item_id: 3 }
  let fail = () => {}
  vi.mocked(markOrderItemReady).mockReturnValueOnce(new Promise((_, reject) => (fail = () => reject(lost))))
  const slow = rackGarment(third, place)
  vi.mocked(markOrderItemReady).mockResolvedValueOnce({ storage_mode: 'CONVEYOR', item_changed: true })
  expect(await rackGarment(third, place)).toMatchObject({ needsTag: true })
  theOrderIs({ items: [testItem({ id: 3, item_status: 'READY' })] })
  fail()
  expect(await slow).toMatchObject({ needsTag: false })
  expect(takeOwedTag(3)).toBe(false)
})

test('garments before a failed request stay done, and those without an answer are owed their tags', async () => {
  const ids = Array.from({ length: 250 }, (_, at) => at + 1)
  theOrderIs({})
  vi.mocked(batchMarkOrderItemsReady).mockImplementation(async portion => {
    if (portion.includes(201)) throw lost
    return {
      success_count: portion.length,
      failed_count: 0,
      results: portion.map(id => ({ id, success: true, code: '' })),
    }
  })
  const { results, failure } = await rackAll(testOrder(), ids)
  expect([results.length, failure]).toEqual([200, lost])
  expect([takeOwedTag(200), takeOwedTag(201), takeOwedTag(201)]).toEqual([false, true, false])

  // The back-end is slow: when the program looks, only one of the two is ready.
  vi.mocked(batchMarkOrderItemsReady).mockRejectedValueOnce(lost)
  theOrderIs({ items: [testItem({ id: 301, item_status: 'READY' }), testItem({ id: 302 })] })
  expect((await rackAll(testOrder(), [301, 302])).results).toMatchObject([{ success: true }, { success: false }])
  expect([takeOwedTag(301), takeOwedTag(302)]).toEqual([false, true])

  // The caller of the second try prints the tag with its result, so an order that is read meanwhile mustn't print it.
  await rackAll(testOrder(), [202])
  expect(takeOwedTag(202)).toBe(false)
})
