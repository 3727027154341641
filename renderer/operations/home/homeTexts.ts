import type { LaundryOrder } from '../../api/orders'
import type { ServiceAccountOverview } from '../../api/serviceAccount'
import { formatCents, sumCents } from '../../common/values/money'
import { centsOf } from '../../settings/account/accountTexts'

interface Comparison {
  text: string
  tone: 'rising' | 'falling' | 'neutral'
}

/** Compares a figure with yesterday's at the same time of day. */
export function againstYesterday(current: number, previous: number): Comparison {
  if (previous <= 0) return { text: current === previous ? '持平' : '昨日同期无可比数据', tone: 'neutral' }
  const change = ((current - previous) / previous) * 100
  if (change === 0) return { text: '持平', tone: 'neutral' }
  const size = `${Math.abs(change).toFixed(1)}%`
  return change > 0 ? { text: `↑ ${size}`, tone: 'rising' } : { text: `↓ ${size}`, tone: 'falling' }
}

/** Stands in the place of the charts as long as there are no figures for them. */
export function dashboardStateText(state: {
  failure: string
  loading: boolean
  storeId: number
  isAuthenticated: boolean
}): string {
  if (state.failure) return '统计数据暂时无法加载'
  if (state.loading) return '正在加载统计数据…'
  if (state.storeId > 0) return '暂无统计数据'
  return state.isAuthenticated ? '正在获取当前门店…' : '登录后查看当前门店统计'
}

export function orderServices({ items, item_count }: Pick<LaundryOrder, 'items' | 'item_count'>): string {
  const names = items.map(({ service_name }) => service_name).filter(Boolean)
  return names.length ? names.slice(0, 2).join('、') + (names.length > 2 ? '等' : '') : `${item_count} 件衣物`
}

/** The balance of the site's account with the platform, and what the site has spent there this month. */
export function serviceFigures(overview: ServiceAccountOverview | undefined) {
  const spent = overview?.month_expenses ?? {}
  const shown = (cents: number) => (overview ? `¥${formatCents(cents)}` : '—')
  return {
    balance: overview?.account ? shown(centsOf(overview.account.available_balance)) : '—',
    monthSpend: shown(sumCents(Object.values(spent).map(centsOf))),
    expenses: [
      ...(centsOf(spent.ORDER_OVERAGE) > 0
        ? [{ label: '技术服务费（历史）', amount: shown(centsOf(spent.ORDER_OVERAGE)) }]
        : []),
      { label: '短信超额费', amount: shown(centsOf(spent.SMS_OVERAGE)) },
    ],
  }
}
