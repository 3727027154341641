import { beforeEach, expect, test, vi } from 'vitest'
import { batchMarkOrderItemsReady, markOrderItemReady, type GarmentScanResult } from '../api/garments'
import { completeLaundryOrder, getOrderDetail, type LaundryOrderDetail } from '../api/orders'
import { ApiError } from '../core/client'
import { completeOrder, rackAll, rackGarment } from './deeds'
import { takeTag } from './garmentTags'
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
  const answers = (item_changed: boolean) =>
    vi.mocked(markOrderItemReady).mockResolvedValueOnce({ storage_mode: 'CONVEYOR', item_changed })
  const needsTag = async () => (await rackGarment(garment, place)).needsTag
  async function loseAnswer(): Promise<void> {
    vi.mocked(markOrderItemReady).mockRejectedValueOnce(lost)
    theOrderIs({})
    await expect(rackGarment(garment, place)).rejects.toBe(lost)
  }

  vi.mocked(markOrderItemReady).mockRejectedValueOnce(lost)
  theOrderIs(ready)
  expect(await needsTag()).toBe(true)
  // A colleague has put it in its place, and printed the tag.
  answers(false)
  expect(await needsTag()).toBe(false)

  // The first try takes effect after the program has looked, so the second one changes nothing, or is refused.
  await loseAnswer()
  answers(false)
  expect(await needsTag()).toBe(true)
  await loseAnswer()
  vi.mocked(markOrderItemReady).mockRejectedValueOnce(refused)
  theOrderIs(ready)
  expect(await needsTag()).toBe(true)

  // An order has shown it ready meanwhile, and had the tag printed.
  await loseAnswer()
  expect(takeTag(1)).toBe(true)
  answers(false)
  expect(await needsTag()).toBe(false)

  vi.mocked(markOrderItemReady).mockRejectedValueOnce(refused)
  await expect(rackGarment(garment, place)).rejects.toBe(refused)
  expect(takeTag(1)).toBe(false)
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
  expect([takeTag(200), takeTag(201), takeTag(201)]).toEqual([false, true, false])

  // The back-end is slow: when the program looks, only one of the two is ready.
  vi.mocked(batchMarkOrderItemsReady).mockRejectedValueOnce(lost)
  theOrderIs({ items: [testItem({ id: 301, item_status: 'READY' }), testItem({ id: 302 })] })
  expect((await rackAll(testOrder(), [301, 302])).results).toMatchObject([{ success: true }, { success: false }])
  expect([takeTag(301), takeTag(302)]).toEqual([false, true])

  // What the second try answers, its caller prints, unless an order that was read meanwhile has had the tag printed.
  expect((await rackAll(testOrder(), [202])).untagged).toEqual([202])
  expect(takeTag(202)).toBe(false)
  const late = rackAll(testOrder(), [203, 204])
  expect(takeTag(203)).toBe(true)
  expect((await late).untagged).toEqual([204])
})
