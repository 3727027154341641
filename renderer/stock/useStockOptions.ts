import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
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
  const isIncomplete = ref(true)
  /** Set when the whole stock couldn't be read. Then only `seek` finds what is entered. */
  let hasFailed = false
  const isLeft = useIsLeft()
  const tell = (error: unknown) => void (isLeft() || ElMessage.error(errorText(error, failure)))

  async function load(): Promise<void> {
    try {
      const all = await allRows<StockBalance>(async ({ page }) =>
        isLeft() ? { data: [], total: 0 } : getWarehouseBalances(storeId, page),
      )
      // The items that were offered first keep their places.
      const first = listed.flatMap(({ id }) => all.filter(one => one.id === id))
      if (!isLeft()) items.value = [...new Set([...first, ...all])]
      isIncomplete.value = false
    } catch (error) {
      hasFailed = true
      tell(error)
    }
  }

  let sought = ''
  /** Keywords for which `seek` got all items. If the right one isn't among them, it doesn't exist. */
  const answered = new Set<string>()
  /** Asks for the items of one keyword, since reading a large stock takes seconds. */
  async function seek(keyword: string): Promise<void> {
    if (keyword === sought) return
    sought = keyword
    const found = await getWarehouseBalances(storeId, 1, 120, { category_id: 0, keyword, stock_status: '' }).catch(
      // Without a message if the item may still come with the whole stock.
      error => (hasFailed ? tell(error) : undefined),
    )
    // After a failure the next try asks again.
    if (!found) sought = ''
    if (!found || !isIncomplete.value) return
    if (found.data.length >= found.total) answered.add(keyword)
    items.value = [...found.data, ...items.value]
  }

  void load()
  return reactive({
    items: computed(() => items.value.filter(({ status }) => Number(status) === 1)),
    /** Whether an item for the keyword may still be loaded. */
    mayCome: (keyword: string) => isIncomplete.value && !answered.has(keyword),
    seek,
  })
}

export type StockOptions = ReturnType<typeof useStockOptions>
