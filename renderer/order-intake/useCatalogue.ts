import { computed, ref } from 'vue'
import { getOrderCatalog } from '../api/catalogue'
import { errorText } from '../common/values/errorText'
import { useLatest } from '../common/useLatest'
import { indexCatalogue, visibleServices } from './catalogue'
import type { CounterState } from './counterState'

/** The store's catalogue at the customer's prices, and what of it the clerk looks at. */
export function useCatalogue(state: CounterState) {
  const { loading: loadingCatalog, latest } = useLatest()
  /** The counter is being opened, which begins with its stores. */
  const starting = ref(false)
  const loading = computed(() => starting.value || loadingCatalog.value)
  const loadError = ref('')
  const activeRootCategoryId = ref(0)
  /** 0: the whole top category. */
  const activeCategoryId = ref(0)
  const searchTerm = ref('')

  const rootCategories = computed(() => state.catalogue.value.categories)
  const subCategories = computed(
    () => rootCategories.value.find(({ id }) => id === activeRootCategoryId.value)?.children ?? [],
  )
  const visible = computed(() => {
    // The former catalogue has another customer's or another store's prices.
    if (loading.value || loadError.value) return []
    const categoryId = activeCategoryId.value || activeRootCategoryId.value
    return visibleServices(state.catalogue.value, categoryId, searchTerm.value.trim())
  })

  function selectPrimaryCategory(categoryId: number): void {
    activeRootCategoryId.value = categoryId
    activeCategoryId.value = 0
  }

  const readCatalog = () => getOrderCatalog(state.selectedStoreId.value, state.memberId.value)

  /**
   * Never throws. True when the new catalogue is there. The basket is emptied then, since its prices are old.
   * After a failure, which `loadError` tells, the former catalogue and the basket stay.
   */
  async function loadCatalog(): Promise<boolean> {
    if (!state.selectedStoreId.value) return false
    loadError.value = ''
    try {
      const catalog = await latest(readCatalog)
      if (!catalog) return false
      state.catalogue.value = indexCatalogue(catalog)
      selectPrimaryCategory(state.catalogue.value.categories[0]?.id ?? 0)
      state.items.value = []
      return true
    } catch (error) {
      loadError.value = errorText(error, '价目表加载失败')
      return false
    }
  }

  /** For another customer or store. The basket has the former one's prices, so it is emptied even if this fails. */
  function loadCatalogAnew(): Promise<boolean> {
    state.items.value = []
    return loadCatalog()
  }

  /** Reads what the back office has changed. The basket stays, and so does the category if it still exists. */
  async function refreshCatalog(): Promise<void> {
    const former = state.catalogue.value
    const catalog = await readCatalog().catch(() => undefined)
    // A catalogue that was loaded meanwhile stays: it may be the next customer's.
    if (!catalog || state.catalogue.value !== former) return
    state.catalogue.value = indexCatalogue(catalog)
    const { categoryScope, categories } = state.catalogue.value
    const isKnown = categoryScope.has(activeCategoryId.value || activeRootCategoryId.value)
    if (!isKnown) selectPrimaryCategory(categories[0]?.id ?? 0)
  }

  return {
    starting,
    loading,
    loadError,
    activeRootCategoryId,
    activeCategoryId,
    searchTerm,
    rootCategories,
    subCategories,
    visibleServices: visible,
    selectPrimaryCategory,
    loadCatalog,
    loadCatalogAnew,
    refreshCatalog,
  }
}
