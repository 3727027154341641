import { beforeEach, expect, test, vi } from 'vitest'
import { getProductionBatches, startReadyProduction } from '../../api/production'
import { ApiError } from '../../core/client'
import { startReady } from './batchDeeds'

const batches = vi.hoisted(() => [{ id: 1, status: 'COMPLETED', item_count: 3 }])
vi.mock('../../api/production', () => ({
  getProductionBatches: vi.fn(async () => ({ data: [batches.at(-1)], total: batches.length })),
  getProductionBatch: async () => batches.at(-1),
  startReadyProduction: vi.fn(async () => {
    batches.push({ id: batches.length + 1, status: 'PROCESSING', item_count: 200 })
    throw new ApiError('网络连接失败')
  }),
}))
beforeEach(() => void vi.useFakeTimers())

const press = async () => {
  const outcome = startReady(31, true).then(
    ({ batch, result }) => `${batch.id}: ${result.success_count}`,
    ({ message }: Error) => message,
  )
  await vi.advanceTimersByTimeAsync(20_000)
  return outcome
}

test('while nobody knows whether a start was one, the button begins no other', async () => {
  const offline = new ApiError('网络连接失败')
  vi.mocked(getProductionBatches).mockResolvedValueOnce({ data: [batches[0]], total: 1 } as never)
  for (let tries = 0; tries < 2; tries++) vi.mocked(getProductionBatches).mockRejectedValueOnce(offline)
  expect(await press()).toBe('2: 200')

  vi.mocked(getProductionBatches).mockResolvedValueOnce({ data: [batches[1]], total: 2 } as never)
  for (let tries = 0; tries < 6; tries++) vi.mocked(getProductionBatches).mockRejectedValueOnce(offline)
  expect([await press(), await press(), await press()]).toEqual(['网络连接失败', '网络连接失败', '3: 200'])
  expect(startReadyProduction).toHaveBeenCalledTimes(2)

  expect(await Promise.all([press(), press()])).toEqual(['4: 200', '4: 200'])
  expect(startReadyProduction).toHaveBeenCalledTimes(3)
})
