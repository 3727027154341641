import { expect, test, vi } from 'vitest'
import { getFactoryWaitSendItems } from '../../api/factorySend'
import { resolveGarmentQr } from '../../api/garments'
import type { FactorySending } from './useFactorySending'
import { useSendScan } from './useSendScan'

const auth = vi.hoisted(() => ({ token: 'first', currentStoreId: 1 }))
vi.mock('../../core/useAuthStore', () => ({ useAuthStore: () => auth }))
vi.mock('../../api/factorySend')
vi.mock('../../api/garments')
vi.mock('../../common/reminders/remind')
vi.mock('../../common/reminders/tellNewest')
vi.mock('element-plus', () => ({ ElMessage: { warning: vi.fn() } }))

test('a scan that waits while another person signs in stays out of their bag', async () => {
  const garment = { item_id: 1, item_code: 'A1', store_id: 1, process_mode: 'FACTORY', factory_status: 'WAIT_FACTORY' }
  vi.mocked(resolveGarmentQr).mockResolvedValue(garment as never)
  vi.mocked(getFactoryWaitSendItems).mockResolvedValue({ data: [{ id: 1 }], total: 1 } as never)
  const add = vi.fn()
  const sending = { waiting: { add }, awaited: 0 } as unknown as FactorySending
  const { scan } = useSendScan(sending)
  scan('A1')
  await vi.waitFor(() => expect(sending.awaited).toBe(0))
  expect(add).toHaveBeenCalledTimes(1)

  scan('A1')
  auth.token = 'second'
  await vi.waitFor(() => expect(sending.awaited).toBe(0))
  expect(add).toHaveBeenCalledTimes(1)
})
