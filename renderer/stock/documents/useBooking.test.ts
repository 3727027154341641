// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { confirmWarehouseDocument, getWarehouseLedger, type StockBalance } from '../../api/stock'
import { ApiError } from '../../core/client'
import { useBooking } from './useBooking'

vi.mock('element-plus')
vi.mock('../../core/useAuthStore', () => ({ useAuthStore: () => ({ token: 'mine' }) }))
vi.mock('../../api/stock', () => ({
  createWarehouseDocument: async () => ({ id: 7, doc_no: 'KC7' }),
  confirmWarehouseDocument: vi.fn(),
  getWarehouseLedger: vi.fn(),
}))

test('a transfer with the document’s number doesn’t pass for the refused booking', async () => {
  vi.mocked(confirmWarehouseDocument).mockRejectedValue(new ApiError('库存不足', 400, {}, 200))
  const transfer = { document_id: 7, movement_type: 'TRANSFER_OUT' } as const
  const entry = { ...transfer, create_time: 0, change_qty: '-1', before_qty: '1', after_qty: '0' }
  vi.mocked(getWarehouseLedger).mockResolvedValue({ data: [entry], total: 1 })
  const booking = useBooking(21, 'OUT', { id: 3, name: '衣架' } as StockBalance, () => {})
  expect([await booking.save(), booking.isPending.value]).toEqual([false, true])
})
