import { expect, test } from 'vitest'
import type { FactoryCustomer } from '../../api/partnerships'
import { codesOf, type CustomerFilters, exportRows, filterCustomers, noFilters } from './customerRules'

const store = (store_name: string, partner_code = '') => ({
  partner_id: 1,
  store_name,
  partner_code,
  status: 'ACTIVE' as const,
  month_received: 0,
  total_received: 0,
  prepaid_balance: '0.00',
})
const customer = (known: Partial<FactoryCustomer>): FactoryCustomer => ({
  site_id: 1,
  site_name: '',
  customer_type: 'CHAIN',
  status: 'ACTIVE',
  store_count: 1,
  month_received: 0,
  total_received: 0,
  prepaid_balance: '0.00',
  stores: [],
  ...known,
})
const rows = [
  customer({ site_name: '云织', prepaid_balance: '12.00', stores: [store('广场店', 'YZ-21'), store('滨江店')] }),
  customer({ site_name: '晨露', customer_type: 'SINGLE', status: 'PENDING', prepaid_balance: '-3.00' }),
  customer({ site_name: '老店', status: 'EXPIRED', stores: [store('滨江老店')] }),
]

test.each<[Partial<CustomerFilters>, string[]]>([
  [{}, ['云织', '晨露', '老店']],
  [{ status: 'PENDING' }, ['晨露']],
  [{ kind: 'CHAIN' }, ['云织', '老店']],
  [{ balance: 'positive' }, ['云织']],
  [{ balance: 'zero' }, ['晨露', '老店']],
  [{ keyword: ' yz-2 ' }, ['云织']],
  [{ keyword: '滨江', balance: 'zero' }, ['老店']],
])('%o leaves %o', (filters, names) => {
  expect(filterCustomers(rows, { ...noFilters, ...filters }).map(({ site_name }) => site_name)).toEqual(names)
})

test('a customer is named by the first store’s code, and exported with all', () => {
  expect(rows.map(codesOf)).toEqual(['YZ-21 等 2 家', '—', '—'])
  expect(exportRows(rows.slice(0, 1))[1]).toEqual(['云织', '连锁', 1, 0, 0, '12.00', '正常', 'YZ-21'])
})
