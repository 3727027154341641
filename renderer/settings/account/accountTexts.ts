import type { ServiceAccountLedgerEntry, ServiceAccountOverview } from '../../api/serviceAccount'
import { formatCents } from '../../common/values/money'

const businessNames: Record<string, string> = {
  ORDER_OVERAGE: '订单技术服务费',
  SMS_OVERAGE: '短信超额费用',
  SERVICE_RECHARGE: '账户充值',
}
export const businessName = (type: string) => businessNames[type] ?? '其他费用'

export const isIncome = ({ change_type }: ServiceAccountLedgerEntry) => change_type === 'RECHARGE'
export const logType = (entry: ServiceAccountLedgerEntry) =>
  isIncome(entry) ? '账户充值' : businessName(entry.biz_type)

/** Amounts may have more than two decimals, if prices are below a cent; they are shown rounded to cents. */
export const centsOf = (amount: string | number | null | undefined) => Math.round(Number(amount ?? 0) * 100) || 0

export const money = (value: string | number | null | undefined) =>
  value == null ? '—' : `¥ ${formatCents(centsOf(value))}`

/** The amount with its sign; the minus is U+2212. */
export function signedMoney(value: string): string {
  const cents = centsOf(value)
  return `${cents < 0 ? '−' : '+'} ¥ ${formatCents(Math.abs(cents))}`
}

export function stateText(overview: ServiceAccountOverview | undefined): string {
  if (!overview?.account) return '尚未开通'
  return ['已停用', '正常使用', '已冻结'][overview.account.status] ?? '状态未知'
}

/** What was spent this month. The total also includes kinds of expenses that have no row of their own. */
export function monthExpenses(overview: ServiceAccountOverview | undefined) {
  const spent = overview?.month_expenses ?? {}
  const total = Object.values(spent).reduce((sum, amount) => sum + centsOf(amount), 0)
  const row = (label: string, kind: string) => ({
    label,
    amount: overview ? money(spent[kind] ?? 0) : '—',
    share: total > 0 ? Math.round((centsOf(spent[kind]) * 100) / total) : 0,
  })
  return {
    total: overview ? `¥ ${formatCents(total)}` : '—',
    rows: [
      ...(centsOf(spent.ORDER_OVERAGE) > 0 ? [row('订单技术服务费（历史）', 'ORDER_OVERAGE')] : []),
      row('短信超额费用', 'SMS_OVERAGE'),
    ],
  }
}

/** At least 100 yuan, and below a hundred million. */
export const isRechargeAmount = (text: string) => /^[1-9]\d{2,7}(\.\d{1,2})?$/.test(text)
