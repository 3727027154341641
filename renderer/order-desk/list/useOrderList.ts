import { computed, reactive, ref, watch } from 'vue'
import { getConveyorOptions } from '../../api/conveyors'
import { getOrderPage, type LaundryOrder, type OrderStatus } from '../../api/orders'
import { statusLabel } from '../../common/values/statusNames'
import { secondsOfDays } from '../../common/values/time'
import { useLatest } from '../../common/useLatest'
import { usePagedList } from '../../common/lists/usePagedList'
import { useSelection } from '../../common/lists/useSelection'
import { usePermissionStore } from '../../core/usePermissionStore'

export interface OrderFilters {
  customer_name: string
  customer_mobile: string
  order_no: string
  dates: [Date, Date] | null
  /** 0: every store. */
  store_id: number
  /** FACTORY: only orders with garments that a partner factory washes. */
  process_mode: '' | 'FACTORY'
}

const noFilters = (): OrderFilters => ({
  customer_name: '',
  customer_mobile: '',
  order_no: '',
  dates: null,
  store_id: 0,
  process_mode: '',
})

const statuses: OrderStatus[] = ['PROCESSING', 'PARTIAL_READY', 'READY', 'COMPLETED', 'ABNORMAL', 'CANCELLED']
const statusTabs: { key: OrderStatus | ''; label: string }[] = [
  { key: '', label: '全部' },
  ...statuses.map(key => ({ key, label: statusLabel(key) })),
]

/** The list of orders: finding and choosing them. Another screen may have opened this one with an order's number. */
export function useOrderList(orderNo: string) {
  const filters = reactive({ ...noFilters(), order_no: orderNo })
  const status = ref<OrderStatus | ''>('')
  const selected = useSelection<LaundryOrder>(({ id }) => id)

  const list = usePagedList(query => getOrderPage({ ...query, order_status: status.value }), {
    failure: '订单加载失败',
    filters() {
      const { dates, ...wanted } = filters
      const [start_time, end_time] = dates ? secondsOfDays(dates) : [0, 0]
      return { ...wanted, start_time, end_time }
    },
    onLoad() {
      selected.clear()
      void findConveyorStores()
    },
  })
  watch(() => list.rows, selected.keep)

  /** The stores with a working conveyor line. It only decides what the buttons for hanging up are called. */
  const conveyorStores = ref(new Set<number>())
  const { latest } = useLatest()
  const permissions = usePermissionStore()
  const mayAskForConveyors = () => permissions.hasPermission('laundry_conveyor_options')

  async function findConveyorStores(): Promise<void> {
    const options = await latest(async () => (mayAskForConveyors() ? getConveyorOptions() : null)).catch(() => null)
    const working = options?.conveyors.filter(line => line.status === 1) ?? []
    if (options !== undefined) conveyorStores.value = new Set(working.map(({ store_id }) => store_id))
  }

  watch(mayAskForConveyors, findConveyorStores)

  function reset(): Promise<void> {
    Object.assign(filters, noFilters())
    return list.search()
  }

  function selectStatus(chosen: OrderStatus | ''): Promise<void> {
    status.value = chosen
    return list.load(1)
  }

  return reactive({
    list,
    filters,
    status,
    tabs: computed(() => {
      const counts = list.failure ? {} : (list.answered?.status_counts ?? {})
      return statusTabs.map(tab => ({ ...tab, count: counts[tab.key] }))
    }),
    selected,
    chosenOrders: computed(() => selected.of(list.rows)),
    conveyorStores,
    reset,
    selectStatus,
  })
}
