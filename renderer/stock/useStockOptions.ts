import { ElMessage } from 'element-plus'
import { computed, shallowRef } from 'vue'
import { getWarehouseBalances, type StockBalance } from '../api/stock'
import { allRows } from '../common/lists/allRows'
import { errorText } from '../common/values/errorText'
import { useIsLeft } from '../common/deeds/useIsLeft'

/**
 * The items that a dialog offers: at once those that the screen lists, then the store's whole stock, which comes in
 * pages, one after another.
 */
export function useStockOptions(storeId: number, listed: readonly StockBalance[], failure: string) {
  const items = shallowRef(listed)
  const isLeft = useIsLeft()

  async function load(): Promise<void> {
    try {
      const all = await allRows<StockBalance>(async ({ page }) =>
        isLeft() ? { data: [], total: 0 } : getWarehouseBalances(storeId, page),
      )
      if (!isLeft()) items.value = all
    } catch (error) {
      if (!isLeft()) ElMessage.error(errorText(error, failure))
    }
  }

  void load()
  return computed(() => items.value.filter(({ status }) => Number(status) === 1))
}
