import { computed, reactive, ref } from 'vue'
import {
  downloadWarehouseBalances,
  getWarehouseBalances,
  getWarehouseCategories,
  getWarehouseStats,
  type StockCategory,
  type StockFilters,
} from '../api/stock'
import { onWorkplaceChange } from '../common/onWorkplaceChange'
import { usePagedList } from '../common/lists/usePagedList'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'
import { exportFile } from './exportFile'
import { categoryNodes, flatCategories } from './stockRules'

const noFilters = (): StockFilters => ({ category_id: 0, keyword: '', stock_status: '' })

/** The stock of the current store. */
export function useWarehouse() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const filters = reactive(noFilters())
  const exporting = ref(false)

  const canOperate = computed(() => auth.isAuthenticated && auth.currentStoreId > 0)
  const mayWith = (key: string) =>
    computed(() => canOperate.value && (permissions.hasPermission(key) || Number(auth.user.is_admin) === 1))

  const list = usePagedList(
    async ({ page, limit, ...wanted }) => {
      const store = auth.currentStoreId
      if (!canOperate.value) throw new Error('请先选择可操作门店')
      const [categories, balances, stats] = await Promise.all([
        getWarehouseCategories(),
        getWarehouseBalances(store, page, limit, wanted),
        getWarehouseStats(store, wanted),
      ])
      return { ...balances, categories, stats }
    },
    { limit: 10, failure: '仓库数据加载失败', filters: () => ({ ...filters }) },
  )

  /** The last answer, unless a later reading has failed. */
  const shown = computed(() => (list.failure ? undefined : list.answered))
  /** The site's categories. They stay while the store changes, and when the list fails to load. */
  const tree = computed<StockCategory[]>(known => list.answered?.categories ?? known ?? [])
  const categories = computed(() => flatCategories(tree.value))
  const counts = computed(() => shown.value?.stats.category_counts ?? {})

  onWorkplaceChange(() => {
    list.clear()
    void list.load()
  })

  function show(wanted: Partial<StockFilters>): void {
    Object.assign(filters, wanted)
    void list.search()
  }

  const exportList = () =>
    exportFile({
      busy: exporting,
      name: `仓库物资-${auth.currentStoreId}`,
      read: () => downloadWarehouseBalances(auth.currentStoreId, list.applied),
      failure: '导出失败',
    })

  return reactive({
    list,
    filters,
    exporting,
    canOperate,
    canSetWarning: mayWith('laundry_stock_warning_edit'),
    canExport: mayWith('laundry_stock_balance_export'),
    categories,
    categoryLabel: (id: number) => categories.value.find(category => category.id === id)?.name ?? '未分类',
    categoryTree: computed(() => [
      {
        id: 0,
        label: '全部商品',
        count: Object.values(counts.value).reduce((sum, count) => sum + count, 0),
        children: [],
      },
      ...categoryNodes(tree.value, counts.value),
    ]),
    stats: computed(() => shown.value?.stats),
    showCategory: (category_id: number) => show({ category_id }),
    showAlerts: () => show({ ...noFilters(), stock_status: 'attention' }),
    exportList,
    /** After a deed. Unlike `refresh`, it leaves no old quantities if it fails. */
    reload: () => list.load(),
  })
}

export type Warehouse = ReturnType<typeof useWarehouse>
