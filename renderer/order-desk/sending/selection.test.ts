import { expect, test } from 'vitest'
import type { FactorySendItem } from '../../api/factorySend'
import { addFactorySendItem, settlementTotal, toggleFactorySendPage } from './selection'

const garment = (id: number, facts: Partial<FactorySendItem> = {}) =>
  ({
    id,
    item_code: `LI${id}`,
    factory_partner_id: 2,
    store_id: 21,
    can_create: true,
    settlement_price: '1.00',
    ...facts,
  }) as FactorySendItem
const garments = (count: number) => Array.from({ length: count }, (_, at) => garment(at + 1))

test.each([
  { item: garment(1, { can_create: false }), ends: 2 },
  { item: garment(9, { can_create: false, block_reason: '尚未定价' }), ends: '尚未定价' },
  { item: garment(9, { can_create: 0, block_reason: '' }), ends: '该衣物当前不能送厂' },
  { item: garment(9, { factory_partner_id: 3 }), ends: '同一张送厂单只能选择同一门店、同一合作工厂的衣物' },
  { item: garment(9, { store_id: 22 }), ends: '同一张送厂单只能选择同一门店、同一合作工厂的衣物' },
  { item: garment(9), ends: 3 },
])('garment $item.id joins two others: $ends', ({ item, ends }) => {
  const add = () => addFactorySendItem(garments(2), item)
  if (typeof ends === 'string') expect(add).toThrow(ends)
  else expect(add()).toHaveLength(ends)
})

test('a page is added as a whole or not at all, and removed without the other garments', () => {
  const page = [garment(201), garment(202, { can_create: false }), garment(203)]
  expect(toggleFactorySendPage(garments(2), page).map(({ id }) => id)).toEqual([1, 2, 201, 203])
  expect(toggleFactorySendPage([...garments(2), garment(201), garment(203)], page)).toEqual(garments(2))
  expect(toggleFactorySendPage(garments(2), page.slice(1, 2))).toEqual(garments(2))
  expect(() => toggleFactorySendPage(garments(199), page)).toThrow('单张送厂单最多选择 200 件衣物')
  expect(() => toggleFactorySendPage([], [garment(1), garment(2, { factory_partner_id: 3 })])).toThrow('同一合作工厂')
})

test.each([
  { prices: [], sum: '0.00' },
  { prices: ['0.05'], sum: '0.05' },
  { prices: ['1.5', '0.25', '2'], sum: '3.75' },
  { prices: ['12345678901234567890.10', '0.01'], sum: '12345678901234567890.11' },
  ...['1.255', '-1', ' 1', '1 ', '.5', '5.', '', undefined].map(price => ({ prices: [price], sum: '' })),
])('$prices make $sum', ({ prices, sum }) => {
  const total = () => settlementTotal(prices.map(price => ({ settlement_price: price! })))
  if (sum) expect(total()).toBe(sum)
  else expect(total).toThrow('结算价无效，请刷新后重试')
})
