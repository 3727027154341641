import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OrderCatalog, PriceRule, VariantPriceBatch } from '../../../renderer/api/catalogue'
import type { PageResult } from '../../../renderer/core/client'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'

let backend: Backend
let owner: Awaited<ReturnType<typeof signIn>>
let manager: typeof owner
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  owner = await signIn(backend, 'chain-owner')
  manager = await signIn(backend, 'area-manager')
})
afterAll(() => backend.stop())

const catalogue = () => backend.state.catalogues.get(102)!
const coat = () => catalogue().services.find(({ service_name }) => service_name === '斗篷大衣')!

const batch = (more: Partial<VariantPriceBatch>, ...prices: string[]): VariantPriceBatch => ({
  store_id: 21,
  service_item_id: coat().id,
  enable_store_variants: 0,
  wash_method_id: 2,
  service_level_id: 2,
  variants: prices.map((price, at) => ({
    variant_id: coat().variants[at]!.id,
    price,
    original_price: null,
    allow_member_discount: 1,
    is_default: 1,
    status: 1,
  })),
  ...more,
})

test('prices are stored whole or not at all, and a store’s own default is the only one there', async () => {
  const before = JSON.stringify(coat())
  expect(await owner('laundry/service/price', batch({}, '50', '5.555'))).toMatchObject({ code: 400 })
  expect(await owner('laundry/service/price/999999', batch({}, '50'), 'PUT')).toMatchObject({ code: 404 })
  expect(await manager('laundry/service/price', batch({ store_id: 0 }, '50'))).toMatchObject({ code: 403 })
  expect(JSON.stringify(coat())).toBe(before)

  expect(await manager('laundry/service/price', batch({}, '50', '60'))).toMatchObject({ code: 1 })
  const { data } = await owner<PageResult<PriceRule>>(
    `laundry/service/price?limit=100&service_item_id=${coat().id}&store_id=&effective_store_id=21&status=`,
  )
  const defaults = data.data.filter(({ is_default }) => is_default)
  expect(defaults.map(({ price, is_inherited }) => [price, is_inherited])).toEqual([
    ['50.00', 0],
    ['60.00', 0],
  ])
})

test('what is in use stays, a name is given once, and a disabled category sells nothing', async () => {
  const parent = catalogue().categories.find(({ category_name }) => category_name === '外套')!
  const category = { parent_id: parent.id, category_name: '披风', icon: '', description: '', sort: 0, status: 1 }
  expect(await owner('laundry/service/category', category)).toMatchObject({ code: 1 })
  expect(await owner('laundry/service/category', category)).toMatchObject({ code: 400 })

  const method = { method_name: '干洗', description: '', sort: 0, status: 0 }
  expect(await owner('laundry/service/wash_method/2', method, 'PUT')).toMatchObject({ code: 400 })
  expect(await owner('laundry/service/service_level/1', undefined, 'DELETE')).toMatchObject({ code: 400 })
  expect(await owner(`laundry/service/category/${coat().category_id}`, undefined, 'DELETE')).toMatchObject({
    code: 400,
  })

  const isSold = async () =>
    (await owner<OrderCatalog>('laundry/service/price/catalog/21')).data.services.some(({ id }) => id === coat().id)
  expect(await isSold()).toBe(true)
  parent.status = 0
  expect(await isSold()).toBe(false)
})
