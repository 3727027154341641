import { computed, reactive, ref, shallowRef, watch } from 'vue'
import {
  getIncomeAnalysis,
  getMemberAnalysis,
  getOrderAnalysis,
  getReportOverview,
  type IncomeReport,
  type MemberReport,
  type OrderReport,
  type OverviewReport,
  type ReportQuery,
} from '../../api/reports'
import { getAccessibleStores } from '../../api/stores'
import { lastDays, type Period, thisMonth } from '../../common/values/days'
import { useLoaded } from '../../common/useLoaded'
import { usePermissionStore } from '../../core/usePermissionStore'
import { rangeError } from './reportRules'

const reportTabs = [
  {
    key: 'overview',
    permission: 'laundry_report_overview',
    label: '经营概览',
    description: '按开单、成功收款和退款时间查看门店经营数据',
  },
  {
    key: 'orders',
    permission: 'laundry_report_orders',
    label: '订单分析',
    description: '按开单日期查看订单与衣物数据',
  },
  {
    key: 'income',
    permission: 'laundry_report_income',
    label: '收入分析',
    description: '按成功收款和退款时间查看洗护订单结算',
  },
  {
    key: 'members',
    permission: 'laundry_report_members',
    label: '会员分析',
    description: '查看会员规模、新增趋势与注册明细',
  },
] as const
type ReportTab = (typeof reportTabs)[number]['key']

export const presets = [
  { key: 'today', label: '今日', period: () => lastDays(1) },
  { key: 'last7', label: '近7天', period: () => lastDays(7) },
  { key: 'month', label: '本月', period: thisMonth },
  { key: 'custom', label: '自定义' },
] as const

/** Each answer has the name of its tab, so that only its own tab can show it. */
const ask = {
  overview: async (query: ReportQuery) => ({ overview: await getReportOverview(query) }),
  orders: async (query: ReportQuery) => ({ orders: await getOrderAnalysis(query) }),
  income: async (query: ReportQuery) => ({ income: await getIncomeAnalysis(query) }),
  members: async (query: ReportQuery, page: number) => ({
    members: await getMemberAnalysis({ ...query, page, limit: 10 }),
  }),
}
interface Report {
  overview?: OverviewReport
  orders?: OrderReport
  income?: IncomeReport
  members?: MemberReport
}

export function useReports() {
  const permissions = usePermissionStore()
  const tabs = computed(() => reportTabs.filter(({ permission }) => permissions.hasPermission(permission)))
  const tab = ref<ReportTab>('overview')
  watch(
    tabs,
    allowed => {
      if (!allowed.some(({ key }) => key === tab.value)) tab.value = allowed[0]?.key ?? 'overview'
    },
    { immediate: true },
  )

  const preset = ref<(typeof presets)[number]['key']>('today')
  const period = shallowRef<Period | null>(lastDays(1))
  const storeId = ref(0)
  const memberPage = ref(1)
  /** Which lines the overview's trend shows. They stay chosen when the report is loaded again. */
  const shownLines = reactive({ current: true, previous: true })
  const invalid = computed(() => rangeError(period.value))

  const report = useLoaded<Report>(() => {
    const [start_date = '', end_date = ''] = period.value ?? []
    return ask[tab.value]({ start_date, end_date, store_id: storeId.value }, memberPage.value)
  }, '请检查网络连接后重试')

  function loadReport(): void {
    report.clear()
    if (!rangeError(period.value)) void report.load()
  }

  const stores = useLoaded(async () => {
    const all = await getAccessibleStores()
    const managed = all.filter(({ role_code }) => role_code === 'OWNER' || role_code === 'STORE_MANAGER')
    if (!managed.some(({ id }) => id === storeId.value)) storeId.value = 0
    return managed
  }, '请检查网络连接')

  // Other filters begin with the first page. Going back to it loads the report, by the next `watch`.
  watch([period, storeId, tab], () => {
    if (tab.value === 'members' && memberPage.value !== 1) memberPage.value = 1
    else loadReport()
  })
  watch(memberPage, () => tab.value === 'members' && loadReport())

  loadReport()
  void stores.load()

  return reactive({ tabs, tab, preset, period, storeId, memberPage, shownLines, invalid, report, stores, loadReport })
}

export type Reports = ReturnType<typeof useReports>
