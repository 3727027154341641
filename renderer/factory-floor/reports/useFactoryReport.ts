import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { type FactoryReportOverview, getFactoryReportOverview } from '../../api/factoryReports'
import { lastDays, type Period, shiftDay, thisMonth, todayChina } from '../../common/values/days'
import { saveCsv } from '../../common/files/saveCsv'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'
import { rangeError } from './reportRules'

const yesterday = (): Period => [shiftDay(todayChina(), -1), shiftDay(todayChina(), -1)]

export const presets = [
  { key: 'today', label: '今日', period: () => lastDays(1) },
  { key: 'yesterday', label: '昨日', period: yesterday },
  { key: 'week', label: '近7天', period: () => lastDays(7) },
  { key: 'month', label: '本月', period: thisMonth },
  { key: 'custom', label: '自定义' },
] as const

export const reportTabs = [
  { key: 'overview', label: '生产概览' },
  { key: 'partners', label: '合作门店' },
  { key: 'quality', label: '质量分析' },
  { key: 'settlement', label: '加工结算' },
] as const
export type ReportTab = (typeof reportTabs)[number]['key']

/** The factory's report: what it has received, finished and sent back, as counted by the back-end. */
export function useFactoryReport() {
  const auth = useAuthStore()
  const tab = ref<ReportTab>('overview')
  const preset = ref<(typeof presets)[number]['key']>('today')
  const period = shallowRef<Period | null>(lastDays(1))
  const partnerId = ref(0)
  const storeId = ref(0)
  const invalid = computed(() => rangeError(period.value))

  const report = useLoaded(() => {
    const [start_date = '', end_date = ''] = period.value ?? []
    return getFactoryReportOverview({
      factory_id: auth.currentFactoryId,
      start_date,
      end_date,
      partner_id: partnerId.value,
      store_id: storeId.value,
    })
  }, '工厂报表加载失败')

  /** Reads the report. Invalid days only end a request that is under way: the last report can still be exported. */
  function load(): void {
    if (invalid.value || auth.currentFactoryId <= 0) {
      const { data } = report
      report.clear()
      report.data = data
    } else void report.load()
  }

  watch(
    () => auth.currentFactoryId,
    () => {
      partnerId.value = storeId.value = 0
      report.clear()
    },
  )
  // A partnership is with one store: combined with another store, the report would be empty. Only this way
  // round: a store that is chosen afterwards leaves the partnership as it is.
  watch(partnerId, id => {
    const partner = report.data?.options.partners.find(one => one.id === id)
    if (partner && storeId.value && storeId.value !== partner.store_id) storeId.value = 0
  })
  watch([() => auth.currentFactoryId, period, partnerId, storeId], load, { immediate: true })

  const exported = computed(() =>
    !report.failure && (tab.value === 'overview' || tab.value === 'partners') ? report.data : undefined,
  )

  function exportReport(): void {
    const data = exported.value
    if (!data) return
    const { start_date, end_date } = data.range
    saveCsv(`工厂报表_${tab.value}_${start_date}_${end_date}.csv`, csvRows(data, tab.value === 'partners'))
  }

  return reactive({
    tab,
    preset,
    period,
    partnerId,
    storeId,
    invalid,
    report,
    load,
    canExport: computed(() => !!exported.value),
    exportReport,
  })
}

function csvRows({ trend, store_ranking }: FactoryReportOverview, byStore: boolean) {
  const rows = byStore
    ? store_ranking.map(row => ({ name: row.store_name, ...row }))
    : trend.map(row => ({ name: row.date, ...row }))
  return [
    [byStore ? '门店名称' : '日期', '入厂件数', '完工件数', '出厂件数'],
    ...rows.map(({ name, received, completed, outbound }) => [name, received, completed, outbound]),
  ]
}
