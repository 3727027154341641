import { useTimeoutFn } from '@vueuse/core'
import { computed, reactive, ref, watch } from 'vue'
import { getKnowledgeCatalog, getKnowledgeOptions } from '../api/knowledge'
import { manualCategories } from '../common/manualCategories'
import { useLoaded } from '../common/useLoaded'
import { usePagedList } from '../common/lists/usePagedList'
import { useAuthStore } from '../core/useAuthStore'
import { sorted, toMaterial, unknownFailure, type SortBy } from './materialCard'

const pauseInTyping = 300

/**
 * The documents that the platform and the site have published for the user, except the operation manual, which is part
 * of the help.
 */
export function useCatalog(keywordAtFirst: string) {
  const auth = useAuthStore()
  const storeId = computed(() => (auth.workspaceType === 'FACTORY' ? 0 : auth.currentStoreId))
  const filters = reactive({ keyword: keywordAtFirst, documentType: '' })
  const categoryId = ref(0)
  const sortBy = ref<SortBy>('latest')

  const options = useLoaded(getKnowledgeOptions, unknownFailure)
  const types = computed(() => options.data?.document_types ?? {})
  const categories = computed(() => {
    const all = options.data?.categories ?? []
    const hidden = new Set(manualCategories(all))
    return all.filter(category => !hidden.has(category))
  })

  const list = usePagedList(
    ({ page, limit }) =>
      getKnowledgeCatalog({
        page,
        limit,
        store_id: storeId.value,
        keyword: filters.keyword || undefined,
        category_id: categoryId.value || undefined,
        document_type: filters.documentType || undefined,
        exclude_manual: 1,
      }),
    { limit: 12, failure: unknownFailure },
  )

  const pause = useTimeoutFn(() => void search(), pauseInTyping, { immediate: false })
  watch(filters, () => pause.start())

  function search(): Promise<void> {
    pause.stop()
    return options.failure ? loadAll() : list.load(1)
  }

  async function loadAll(): Promise<void> {
    if (!auth.isAuthenticated) return
    await Promise.all([options.load(), list.load(1)])
    const isThere = !categoryId.value || categories.value.some(({ id }) => Number(id) === categoryId.value)
    if (options.failure || isThere) return
    categoryId.value = 0
    await list.load(1)
  }

  watch(
    () => [auth.siteId, storeId.value],
    () => {
      categoryId.value = 0
      void loadAll()
    },
    { immediate: true },
  )

  function selectCategory(id: number): void {
    if (id === categoryId.value) return
    categoryId.value = id
    void search()
  }

  function resetFilters(): void {
    Object.assign(filters, { keyword: '', documentType: '' })
    categoryId.value = 0
    sortBy.value = 'latest'
    void search()
  }

  return reactive({
    storeId,
    filters,
    categoryId,
    sortBy,
    types,
    categories,
    list,
    failure: computed(() => options.failure || list.failure),
    isReloading: computed(() => options.loading),
    /** True until the first documents and the names of their types have been read. */
    isStarting: computed(() => !(list.answered && options.data) && !list.failure && !options.failure),
    isFiltered: computed(() => Boolean(categoryId.value || filters.keyword || filters.documentType)),
    materials: computed(() =>
      sorted(
        list.rows.map(row => toMaterial(row, types.value)),
        sortBy.value,
      ),
    ),
    search,
    loadAll,
    selectCategory,
    resetFilters,
  })
}

export type Catalog = ReturnType<typeof useCatalog>
