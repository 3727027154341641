// @vitest-environment happy-dom
import { ElMessageBox } from 'element-plus'
import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { deletePriceRule, getPriceOptions, getPricePage, type PriceRule } from '../../api/catalogue'
import { reminderLines } from '../../common/reminders/remind'
import { ApiError } from '../../core/client'
import { usePrices } from './usePrices'

vi.mock('element-plus')
vi.mock('../../api/catalogue')
vi.mock('../../core/useAuthStore', () => ({ useAuthStore: () => ({ currentStoreId: 3 }) }))
vi.mock('../../core/usePermissionStore', () => ({ usePermissionStore: () => ({ hasPermission: () => true }) }))

test('a price whose deletion got no answer is still named after another one of its service was deleted', async () => {
  vi.mocked(getPriceOptions).mockRejectedValue(new ApiError('网络连接失败'))
  vi.mocked(getPricePage).mockResolvedValue({ data: [], total: 0 })
  vi.mocked(ElMessageBox.confirm).mockResolvedValue('confirm' as never)
  const prices = effectScope().run(usePrices)!
  const rule = { service_name: '衬衫', variant_name: '短款', service_level_name: '普洗' } as PriceRule
  vi.mocked(deletePriceRule).mockRejectedValueOnce(new ApiError('网络连接失败'))
  await prices.remove({ ...rule, id: 1, wash_method_name: '水洗' })
  await prices.remove({ ...rule, id: 2, wash_method_name: '干洗' })
  expect(reminderLines.value.map(({ text }) => text)).toEqual([expect.stringContaining('水洗')])
})
