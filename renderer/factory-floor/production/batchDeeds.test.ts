import { beforeEach, expect, test, vi } from 'vitest'
import * as api from '../../api/production'
import { ApiError } from '../../core/client'
import { creation, startWaiting } from './batchDeeds'

vi.mock('../../api/production')
const offline = new ApiError('网络连接失败')

let waiting: string[]
let batches: { id: number; status: string; batch_name: string; items: { factory_item_code: string }[] }[]
const shown = (batch: (typeof batches)[number]) => ({ ...batch, item_count: batch.items.length }) as never

/** Puts garments into a batch, as the one-click start or a colleague would. */
function batch(garments: string[], status = 'PROCESSING') {
  waiting = waiting.filter(code => !garments.includes(code))
  const items = garments.map(factory_item_code => ({ factory_item_code }))
  batches.push({ id: batches.length + 1, status, batch_name: '', items })
  return batches.at(-1)!
}

const readWaiting = async () => waiting.map(factory_item_code => ({ factory_item_code }) as never)

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  waiting = []
  batches = []
  batch(['X'], 'COMPLETED')
  vi.mocked(api.getProductionCandidates).mockImplementation(readWaiting)
  vi.mocked(api.getProductionBatches).mockImplementation(async ({ page, limit }) => ({
    data: batches
      .toReversed()
      .map(shown)
      .slice((page - 1) * limit, page * limit),
    total: batches.length,
  }))
  vi.mocked(api.getProductionBatch).mockImplementation(async id => shown(batches.find(one => one.id === id)!))
  vi.mocked(api.startReadyProduction).mockImplementation(async () => {
    batch(waiting.slice(0, 200))
    throw offline
  })
})

const garments = (count: number) => Array.from({ length: count }, (_, at) => `G${at}`)

/** Each test uses another factory, since a start in doubt is remembered for its factory. */
async function press(factoryId: number) {
  const outcome = startWaiting(factoryId, true).then(
    ({ batch, result }) => `${batch.id}: ${result.success_count}`,
    ({ message }: Error) => message,
  )
  await vi.advanceTimersByTimeAsync(20_000)
  return outcome
}

test('while the outcome of a start is unknown, the button starts no other batch', async () => {
  waiting = garments(700)
  expect(await press(31)).toBe('2: 200')

  const readBatches = vi.mocked(api.getProductionBatches).getMockImplementation()!
  vi.mocked(api.startReadyProduction).mockImplementationOnce(async () => {
    batch(waiting.slice(0, 200))
    vi.mocked(api.getProductionBatches).mockRejectedValue(offline)
    throw offline
  })
  expect([await press(31), await press(31)]).toEqual(['网络连接失败', '网络连接失败'])
  vi.mocked(api.getProductionBatches).mockImplementation(readBatches)
  batch(waiting.slice(0, 2))
  expect(await press(31)).toBe('3: 200')
  expect(api.startReadyProduction).toHaveBeenCalledTimes(2)

  expect(await Promise.all([press(31), press(31)])).toEqual(['5: 200', '5: 200'])
  expect(api.startReadyProduction).toHaveBeenCalledTimes(3)

  // The back-end charges for longer than the program looks for the batch.
  vi.mocked(api.startReadyProduction).mockImplementationOnce(async () => {
    setTimeout(() => batch([...waiting]), 15_000)
    throw offline
  })
  expect([await press(31), await press(31)]).toEqual(['网络连接失败', '6: 98'])
  expect(api.startReadyProduction).toHaveBeenCalledTimes(4)

  // Another press is refused while the back-end is still charging.
  waiting = garments(700)
  vi.mocked(api.startReadyProduction)
    .mockImplementationOnce(async () => {
      setTimeout(() => batch(waiting.slice(0, 200)), 30_000)
      throw offline
    })
    .mockRejectedValueOnce(new ApiError('正在开工', 409, undefined, 200))
  expect([await press(31), await press(31), await press(31)]).toEqual(['网络连接失败', '正在开工', '7: 200'])
  expect(api.startReadyProduction).toHaveBeenCalledTimes(6)
})

test('a start is found among colleagues’ batches, and none of them is taken for it', async () => {
  waiting = garments(3)
  vi.mocked(api.startReadyProduction).mockImplementationOnce(async () => {
    batch([...waiting])
    waiting = garments(9).slice(3)
    batch(['G3', 'G4', 'G5'])
    throw offline
  })
  expect(await press(32)).toBe('2: 3')

  // This start never arrives; only a colleague makes a batch.
  vi.mocked(api.startReadyProduction).mockImplementationOnce(async () => {
    batch(['G6', 'G7'])
    throw offline
  })
  expect(await press(32)).toBe('网络连接失败')
  expect(await press(32)).toBe('5: 1')

  waiting = ['A', 'B']
  vi.mocked(api.startReadyProduction).mockRejectedValueOnce(offline)
  expect(await press(32)).toBe('网络连接失败')
  await vi.advanceTimersByTimeAsync(60_000)
  batch(['A', 'B'])
  waiting = garments(7)
  expect(await press(32)).toBe('7: 7')

  // The connection stays down, and meanwhile a colleague puts the garments into a batch.
  waiting = ['C', 'D']
  vi.mocked(api.startReadyProduction).mockImplementationOnce(async () => {
    vi.mocked(api.getProductionCandidates).mockRejectedValue(offline)
    throw offline
  })
  expect(await press(32)).toBe('网络连接失败')
  await vi.advanceTimersByTimeAsync(60_000)
  vi.mocked(api.getProductionCandidates).mockImplementation(readWaiting)
  batch(['C', 'D'])
  waiting = garments(5)
  expect(await press(32)).toBe('9: 5')
})

test('a batch created without an answer is told apart from a cancelled one and from a colleague’s', async () => {
  waiting = ['A', 'B']
  batch(['A', 'B'], 'CANCELLED')
  waiting = ['A', 'B']
  const create = creation(true)
  const press = (batch_name = '') =>
    create({ factory_id: 33, item_ids: [1, 2], batch_name, remark: '' }, new Set(['A', 'B'])).then(
      ({ id }) => id,
      ({ message }: Error) => message,
    )
  vi.mocked(api.createProductionBatch).mockRejectedValueOnce(offline)
  expect(await press()).toBe('网络连接失败')
  vi.mocked(api.createProductionBatch).mockImplementationOnce(async () => {
    batch(['A', 'B'], 'READY')
    batch(['C'], 'READY')
    throw offline
  })
  expect(await press()).toBe(3)
  vi.mocked(api.createProductionBatch).mockRejectedValueOnce(new ApiError('已加入其他批次', 409, undefined, 200))
  expect(await press('加急')).toBe('已加入其他批次')
})
