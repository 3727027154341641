import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { deleteHold, getHoldPage, type HoldBucket, type OrderHold } from '../../api/holds'
import { getAccessibleStores, type AccessibleStore } from '../../api/stores'
import { confirmThen } from '../../common/confirmThen'
import { errorText } from '../../common/errorText'
import { secondsOfDays } from '../../common/time'
import { usePagedList } from '../../common/usePagedList'

export interface HoldFilters {
  customer_name: string
  customer_mobile: string
  hold_no: string
  dates: [Date, Date] | null
  /** 0: every store. */
  store_id: number
}

const noFilters = (): HoldFilters => ({
  customer_name: '',
  customer_mobile: '',
  hold_no: '',
  dates: null,
  store_id: 0,
})

const buckets: { key: HoldBucket; label: string }[] = [
  { key: '', label: '全部' },
  { key: 'today', label: '今日挂单' },
  { key: 'pending', label: '待恢复' },
  { key: 'expired', label: '已过期' },
]

/** The baskets put aside: finding and deleting them. */
export function useHoldList() {
  const filters = reactive(noFilters())
  const activeTab = ref<HoldBucket>('')
  const selected = shallowRef<readonly OrderHold[]>([])
  const stores = shallowRef<AccessibleStore[]>([])
  const enabledStores = computed(() => stores.value.filter(({ status }) => status === 1))

  const list = usePagedList(query => getHoldPage({ ...query, bucket: activeTab.value }), {
    failure: '挂单列表加载失败',
    filters() {
      const { dates, ...texts } = filters
      const [start_time, end_time] = dates ? secondsOfDays(dates) : [0, 0]
      return { ...texts, start_time, end_time }
    },
  })
  watch(list.rows, () => (selected.value = []))

  // A failure empties the rows, but leaves the numbers.
  const total = computed(() => list.answered.value?.total ?? 0)
  const tabs = computed(() =>
    buckets.map(bucket => ({ ...bucket, count: list.answered.value?.counts?.[bucket.key] ?? 0 })),
  )

  function reset(): Promise<void> {
    Object.assign(filters, noFilters())
    activeTab.value = ''
    return list.search()
  }

  function selectTab(bucket: HoldBucket): Promise<void> {
    activeTab.value = bucket
    return list.load(1)
  }

  /** One after another, up to the first that can't be deleted. True when all are gone. */
  async function remove(holds: readonly OrderHold[]): Promise<boolean> {
    if (!holds.length) return false
    return confirmThen({
      title: '删除挂单',
      text: `确定删除选中的 ${holds.length} 条挂单吗？`,
      yes: '删除',
      danger: true,
      act: async () => {
        try {
          for (const { id } of holds) await deleteHold(id)
        } finally {
          void list.load()
        }
      },
      done: '挂单已删除',
      failure: '删除挂单失败',
    })
  }

  async function loadStores(): Promise<void> {
    try {
      stores.value = await getAccessibleStores()
    } catch (error) {
      ElMessage.error(errorText(error, '门店列表加载失败'))
    }
  }

  void loadStores()
  void list.load()
  return { ...list, total, tabs, filters, activeTab, selected, stores, enabledStores, reset, selectTab, remove }
}
