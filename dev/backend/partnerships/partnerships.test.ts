import { afterAll, beforeAll, expect, test } from 'vitest'
import type { FactoryPrepaidAccount } from '../../../renderer/api/factoryAccounts'
import type {
  ClientServiceRule,
  FactoryCatalog,
  FactoryCustomerOverview,
  FactoryMappingOptions,
  FactoryServiceMapping,
} from '../../../renderer/api/partnerships'
import type { PageResult } from '../../../renderer/core/client'
import { addOrder } from '../orders/addOrder'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'
import { available, charge } from './prepaidAccounts'

let backend: Backend
let office: Awaited<ReturnType<typeof signIn>>
let owner: typeof office
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  ;[office, owner] = await Promise.all([signIn(backend, 'factory-admin'), signIn(backend, 'chain-owner')])
})
afterAll(() => backend.stop())

const partnership = (id: number) => backend.state.partnerships.find(one => one.id === id)!

test('store and factory see the same balance, which is the sum of all movements', async () => {
  const { data } = await office<FactoryCustomerOverview>('laundry/factory/customer/overview?factory_id=31')
  expect(data.rows.map(({ site_name, store_count }) => [site_name, store_count])).toEqual([
    ['晨露洗衣坊', 1],
    ['云织干洗连锁', 3],
  ])
  const shown = data.rows[1]!.stores[0]!
  const accounts = await owner<PageResult<FactoryPrepaidAccount>>(
    'laundry/factory/account?side=client&client_store_id=21',
  )
  const account = accounts.data.data[0]!
  expect(account).toMatchObject({ id: shown.account_id, balance: shown.prepaid_balance })
  const { total_recharge, total_consume, total_refund, balance } = account
  expect(Number(total_recharge) - Number(total_consume) + Number(total_refund)).toBeCloseTo(Number(balance))
  // No account was ever below zero, and one store's balance is low.
  expect(backend.state.partnerships.every(one => available(one.account) >= 0)).toBe(true)
  expect(available(partnership(4).account)).toBeLessThan(150_000)
})

test('a recharge is booked once for its number, and only on an account that works', async () => {
  const { account } = partnership(2)
  const before = available(account)
  const request_no = `mj3k2x9a${'0'.repeat(31)}1`
  const pay = (id: number, amount: string) =>
    office(`laundry/factory/account/${id}/manual-recharge`, { amount, transaction_no: '', remark: '转账', request_no })
  expect([(await pay(account.id, '100.5')).code, (await pay(account.id, '100.5')).code]).toEqual([1, 1])
  expect((await pay(account.id, '200')).msg).toBe('该编号已用于另一笔登记，请核对后重试')
  expect(available(account)).toBe(before + 10_050)

  const garment = { item_code: 'LI0TEST', service_name: '羊毛大衣', price: 4200 }
  expect([charge(partnership(2), garment, 0), charge(partnership(2), garment, 0)]).toEqual(['', ''])
  expect(available(account)).toBe(before + 5850)
  account.status = 2
  expect(charge(partnership(2), { ...garment, item_code: 'LI1TEST' }, 0)).toBe('门店预付账户已冻结或停用')
  account.status = 1
})

test('a price reaches the garments that wait, the mapping and the store’s list, or none of them', async () => {
  const [garment] = addOrder(backend.state, { services: ['羊毛大衣'], progress: 'paid' }).items
  const mapping = partnership(2).mappings.find(
    one =>
      one.client_variant_id === garment!.variant_id &&
      one.client_wash_method_id === garment!.wash_method_id &&
      one.client_service_level_id === garment!.service_level_id,
  )!
  const price = backend.state.pricePlans[0]!.items.find(({ id }) => id === mapping.price_plan_item_id)!
  const prices = async () => {
    const waiting = await owner<PageResult<{ id: number; settlement_price: string }>>(
      'laundry/factory/order/wait-send?store_id=21&limit=1000',
    )
    const mappings = await office<PageResult<FactoryServiceMapping>>('laundry/factory/partner/2/mapping?limit=9999')
    const { data } = await owner<FactoryCatalog>('laundry/factory/partner/2/catalog')
    return [
      waiting.data.data.find(({ id }) => id === garment!.id)?.settlement_price,
      mappings.data.data.find(({ id }) => id === mapping.id)?.settlement_price,
      data.items.find(({ price_plan_item_id }) => price_plan_item_id === price.id)?.price,
    ]
  }
  expect(await prices()).toEqual([price.price, price.price, price.price])
  price.status = 0
  expect(await prices()).toEqual(['', null, undefined])
  price.status = 1
})

test('a batch maps what isn’t mapped yet if a single price fits, and used mappings can’t be deleted', async () => {
  const { mappings } = partnership(2)
  const [first, second] = mappings
  expect((await office(`laundry/factory/partner/2/mapping/${usedMapping()}`, undefined, 'DELETE')).msg).toBe(
    '该映射已有加工记录，请改为停用',
  )
  partnership(2).mappings = mappings.filter(one => one !== first)
  // The store alone also sells it washed in a way for which the factory has no price.
  const services = backend.state.catalogues.get(102)!.services
  const { prices } = services.flatMap(({ variants }) => variants).find(({ id }) => id === first!.client_variant_id)!
  prices.push({ ...prices[0]!, store_id: 21, wash_method_id: 5 })
  const options = await office<FactoryMappingOptions>('laundry/factory/partner/2/mapping/options')
  const open = options.data.client_rules.filter(({ is_mapped }) => !is_mapped)
  expect(open.map(({ suggested_price_plan_item_id }) => suggested_price_plan_item_id)).toEqual([
    first!.price_plan_item_id,
    0,
  ])
  const items = [first!, second!].map(one => ({ ...one, id: undefined, status: undefined, remark: undefined }))
  const added = await office('laundry/factory/partner/2/mapping', { items })
  expect(added.data).toEqual({ created_count: 1, skipped_count: 1 })
  const suspended = await office('laundry/factory/partner/7/mapping', { items })
  expect(suspended.msg).toBe('该合作关系当前未生效，不能维护映射')

  function usedMapping(): number {
    const sent = backend.state.factoryOrders.find(({ partner_id }) => partner_id === 2)!.items[0]!.garment
    const isUsed = (one: Pick<ClientServiceRule, 'client_variant_id' | 'client_wash_method_id'>) =>
      one.client_variant_id === sent.variant_id && one.client_wash_method_id === sent.wash_method_id
    return mappings.find(isUsed)!.id
  }
})
