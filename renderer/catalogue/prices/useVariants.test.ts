import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import type { VariantPriceRow } from './priceMatrix'
import type { Prices } from './usePrices'
import { useVariants } from './useVariants'

vi.mock('element-plus')
vi.mock('../../api/catalogue')
vi.mock('../../core/usePermissionStore', () => ({ usePermissionStore: () => ({ hasPermission: () => false }) }))

test('a name stored with a blank doesn’t keep those from saving prices who may not rename it', async () => {
  const row = { variant_id: 1, variant_name: '短款 ', name_draft: '短款 ', name_error: '' }
  const variants = useVariants({ options: {} } as Prices, {
    form: { store_id: 0, service_item_id: 1 },
    rows: ref([row as VariantPriceRow]),
    added: vi.fn(),
    canAdd: () => true,
    savesOrLoads: () => false,
    removed: vi.fn(),
  })
  expect(variants.hasUnsavedNames()).toBe(false)
  expect(await variants.saveNames()).toBe(true)
})
