// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import {
  addFactoryPartner,
  type FactoryCustomerOverview,
  getFactoryCustomerOverview,
  resolveFactoryPartnerClientStore,
} from '../../api/partnerships'
import { ApiError } from '../../core/client'
import { type PartnerStart, useNewPartner } from './useNewPartner'

vi.mock('../../api/partnerships')

test('a partnership from before the first try is never taken for the new one', async () => {
  const names = { client_site_name: '云织', client_store_name: '滨江店' }
  vi.mocked(resolveFactoryPartnerClientStore).mockResolvedValue(names)
  const overview = (...ids: number[]) =>
    vi.mocked(getFactoryCustomerOverview).mockResolvedValue({
      rows: [{ site_id: 2, stores: ids.map(partner_id => ({ partner_id, store_name: '滨江店', partner_code: '' })) }],
    } as FactoryCustomerOverview)
  const options = { price_plans: [{ id: 4, factory_id: 3, status: 1 }] }
  const partner = useNewPartner({ options, factory_id: 3, price_plan_id: 4 } as PartnerStart, () => {})
  Object.assign(partner.form, { client_site_id: 2, client_store_id: 21 })
  await partner.verify()

  overview(7)
  vi.mocked(addFactoryPartner).mockRejectedValueOnce(new Error('请求超时'))
  expect(await partner.save()).toBe(false)
  vi.mocked(addFactoryPartner).mockRejectedValue(new ApiError('该门店已与本工厂建立合作', 409))
  expect(await partner.save()).toBe(false)
  expect(partner.failure).toBe('该门店已与本工厂建立合作')
  overview(7, 8)
  expect(await partner.save()).toBe(true)
})
