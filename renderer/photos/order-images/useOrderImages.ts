import { computed, reactive, ref } from 'vue'
import { getOrderPage } from '../../api/orders'
import { secondsOfDays } from '../../common/values/time'
import { usePagedList } from '../../common/lists/usePagedList'
import {
  fitsFilters,
  fitsSegment,
  orderImageRecord,
  type Completeness,
  type OrderImageRecord,
  type PhotoStage,
} from './imageRecords'

export interface ImageFilters {
  day: Date | null
  /** 0: every store. */
  store_id: number
  keyword: string
  order_status: '' | 'PROCESSING' | 'ABNORMAL'
}

const noFilters = (): ImageFilters => ({ day: null, store_id: 0, keyword: '', order_status: '' })

/** Orders with their garments' photos, a page at a time. */
export function useOrderImages(focusOrderNo: string) {
  const filters = reactive({ ...noFilters(), keyword: focusOrderNo })
  const completeness = ref<Completeness>('')
  const stage = ref<PhotoStage | ''>('')

  const list = usePagedList(getOrderPage, {
    limit: 10,
    failure: '衣物影像加载失败',
    filters() {
      const { day, ...wanted } = filters
      const [start_time, end_time] = day ? secondsOfDays([day, day]) : [0, 0]
      return { ...wanted, start_time, end_time }
    },
  })

  const found = computed(() =>
    list.rows.flatMap(orderImageRecord).filter(record => !list.applied || fitsFilters(record, list.applied)),
  )
  const counted = (fits: (record: OrderImageRecord) => boolean) => found.value.filter(fits).length

  /** Filters the cards of the page that was read. From a later page it goes back to the first. */
  function show(segment: { completeness?: Completeness; stage?: PhotoStage | '' }): void {
    completeness.value = segment.completeness ?? completeness.value
    stage.value = segment.stage ?? stage.value
    if (list.page > 1) void list.load(1)
  }

  function reset(): void {
    Object.assign(filters, noFilters())
    completeness.value = ''
    stage.value = ''
    void list.search()
  }

  void list.load()
  return reactive({
    filters,
    list,
    completeness,
    stage,
    records: computed(() => found.value.filter(record => fitsSegment(record, completeness.value, stage.value))),
    summary: computed(() => ({
      当前页订单: found.value.length,
      有图片: counted(({ uploaded }) => uploaded > 0),
      无图片: counted(record => record.completeness === 'none'),
      图片不完整: counted(record => record.completeness === 'incomplete'),
    })),
    show,
    reset,
  })
}

export type OrderImages = ReturnType<typeof useOrderImages>
