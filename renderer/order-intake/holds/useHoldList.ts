import { computed, reactive, ref, watch } from 'vue'
import { deleteHold, getHoldPage, type HoldBucket, type OrderHold } from '../../api/holds'
import { getAccessibleStores } from '../../api/stores'
import { confirmThen } from '../../common/deeds/confirmThen'
import { secondsOfDays } from '../../common/values/time'
import { useLoaded } from '../../common/useLoaded'
import { usePagedList } from '../../common/lists/usePagedList'
import { useSelection } from '../../common/lists/useSelection'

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
  const selected = useSelection<OrderHold>(({ id }) => id)
  const stores = useLoaded(getAccessibleStores, '门店列表加载失败')

  const list = usePagedList(query => getHoldPage({ ...query, bucket: activeTab.value }), {
    failure: '挂单列表加载失败',
    filters() {
      const { dates, ...texts } = filters
      const [start_time, end_time] = dates ? secondsOfDays(dates) : [0, 0]
      return { ...texts, start_time, end_time }
    },
    onLoad: selected.clear,
  })
  watch(() => list.rows, selected.keep)

  const tabs = computed(() => buckets.map(bucket => ({ ...bucket, count: list.answered?.counts?.[bucket.key] ?? 0 })))

  function reset(): Promise<void> {
    Object.assign(filters, noFilters())
    activeTab.value = ''
    return list.search()
  }

  function selectTab(bucket: HoldBucket): Promise<void> {
    activeTab.value = bucket
    return list.load(1)
  }

  /** Deletes the holds one after another, up to the first that can't be deleted. True when all are gone. */
  async function remove(holds: readonly OrderHold[]): Promise<boolean> {
    const [first, ...others] = holds
    if (!first) return false
    // After a deletion the rows move up, and the next press may hit another hold than the one meant.
    const whose = others.length ? '' : `${first.customer_name} ${first.customer_mobile}：`
    return confirmThen({
      title: '删除挂单',
      text: `${whose}确定删除选中的 ${holds.length} 条挂单吗？`,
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
      name: '删除挂单',
    })
  }

  void stores.refresh()
  void list.load()
  return reactive({ list, tabs, filters, activeTab, selected, stores, reset, selectTab, remove })
}
