import type { FactoryCustomer, FactoryPartnershipStatus } from '../../api/partnerships'
import type { SiteKind } from '../../api/stores'
import { matches } from '../../common/lists/matches'

interface StatusLook {
  label: string
  /** Label of the tab above the list. */
  tab: string
  tone: 'good' | 'attention' | 'danger' | 'quiet'
}

export const statuses: Record<FactoryPartnershipStatus, StatusLook> = {
  ACTIVE: { label: '正常', tab: '正常合作', tone: 'good' },
  PENDING: { label: '待生效', tab: '待生效', tone: 'attention' },
  DISABLED: { label: '暂停', tab: '暂停合作', tone: 'danger' },
  EXPIRED: { label: '已到期', tab: '已到期', tone: 'quiet' },
}

const kinds: Partial<Record<SiteKind, string>> = { SINGLE: '单店', CHAIN: '连锁' }
export const kindChoices = Object.entries(kinds)
export const kindName = (kind: SiteKind) => kinds[kind] ?? '—'

/** An empty filter excludes nobody. */
export interface CustomerFilters {
  status: FactoryPartnershipStatus | ''
  kind: SiteKind | ''
  balance: '' | 'positive' | 'zero'
  keyword: string
}

export const noFilters: CustomerFilters = { status: '', kind: '', balance: '', keyword: '' }

export function filterCustomers(
  rows: readonly FactoryCustomer[],
  { status, kind, balance, keyword }: CustomerFilters,
): FactoryCustomer[] {
  const namesOf = ({ site_name, stores }: FactoryCustomer) => [
    site_name,
    ...stores.flatMap(({ store_name, partner_code }) => [store_name, partner_code]),
  ]
  return rows
    .filter(row => !status || row.status === status)
    .filter(row => !kind || row.customer_type === kind)
    .filter(row => !balance || Number(row.prepaid_balance) > 0 === (balance === 'positive'))
    .filter(row => matches(keyword, ...namesOf(row)))
}

export function codesOf({ stores }: FactoryCustomer): string {
  const code = stores[0]?.partner_code || '—'
  return stores.length > 1 ? `${code} 等 ${stores.length} 家` : code
}

export const exportRows = (rows: readonly FactoryCustomer[]) => [
  ['客户名称', '客户类型', '合作门店数', '本月入厂', '累计入厂', '预付余额', '合作状态', '合作编号'],
  ...rows.map(row => [
    row.site_name,
    kindName(row.customer_type),
    row.store_count,
    row.month_received,
    row.total_received,
    row.prepaid_balance,
    statuses[row.status].label,
    row.stores
      .map(({ partner_code }) => partner_code)
      .filter(Boolean)
      .join(' / '),
  ]),
]
