import { expect, test } from 'vitest'
import type { PriceRule } from '../../api/catalogue'
import { isPrice, makeWashPlan, pricesToSave, sortWashPlans, variantPriceRow } from './priceMatrix'

const options = {
  wash_methods: [
    { id: 3, method_name: '干洗', status: 1 },
    { id: 1, method_name: '水洗', status: 1 },
  ],
  service_levels: [
    { id: 5, level_name: '精洗', status: 1 },
    { id: 2, level_name: '普洗', status: 1 },
  ],
}
const plan = (method: number, level: number) => makeWashPlan(options, method, level)

test('plans stand as methods and levels do, unknown ones behind, old ones last', () => {
  const sorted = sortWashPlans(options, [plan(0, 5), plan(1, 2), plan(9, 5), plan(3, 2), plan(3, 5)])
  expect(sorted.map(({ label }) => label)).toEqual([
    '干洗 · 精洗',
    '干洗 · 普洗',
    '水洗 · 普洗',
    '未明确方式 · 精洗',
    '未明确方式 · 精洗',
  ])
  expect(sorted.map(({ legacy }) => legacy)).toEqual([false, false, false, false, true])
})

const rule = (fields: Partial<PriceRule>) =>
  ({ id: 7, variant_id: 1, wash_method_id: 3, service_level_id: 5, price: '12.00', status: 1, ...fields }) as PriceRule

test.each([
  { what: 'nothing', own: [], effective: [], row: { selected: false, price: '', is_default: 1, source: '未设置' } },
  {
    what: 'a price in another plan',
    own: [rule({ wash_method_id: 1 })],
    effective: [],
    row: { selected: false, is_default: 0, source: '未设置' },
  },
  {
    what: 'the site’s price',
    own: [],
    effective: [rule({})],
    row: { id: 0, selected: true, price: '12.00', source: '继承统一价' },
  },
  {
    what: 'a price of its own',
    own: [rule({ price: '9.00', is_default: 1 })],
    effective: [rule({})],
    row: { id: 7, selected: true, price: '9.00', is_default: 1, source: '本店价格' },
  },
])('a variant with $what starts so', ({ own, effective, row }) => {
  const variant = { id: 1, service_item_id: 1, variant_name: '短款', status: 1 }
  expect(variantPriceRow(variant, plan(3, 5), { own, effective }, 21, () => true)).toMatchObject(row)
})

const shown = { price: '12.00', original_price: null, allow_member_discount: 1, is_default: 1, status: 1 }

test.each([
  { what: 'repriced by a colleague', now: { price: '15.00' }, stored: { price: '15.00' } },
  { what: 'switched off by a colleague', now: { status: 0, is_default: 0 }, stored: { status: 0, is_default: 0 } },
  { what: 'deleted by a colleague', now: null, stored: null },
  { what: 'priced here, deleted there', typed: { price: '18' }, now: null, stored: { price: '18' } },
  {
    what: 'priced here, switched off there',
    typed: { price: '18' },
    now: { price: '15.00', status: 0, is_default: 0 },
    stored: { price: '18', status: 0, is_default: 0 },
  },
  {
    what: 'no longer the default here, switched off there',
    typed: { is_default: 0 },
    now: { status: 0, is_default: 0 },
    stored: { status: 0, is_default: 0 },
  },
  { what: 'inherited', own: false, now: null, stored: {} },
  {
    what: 'inherited, and raised meanwhile',
    own: false,
    now: null,
    site: { price: '15.00' },
    stored: { price: '15.00' },
  },
  {
    what: 'inherited and raised meanwhile, but priced here',
    own: false,
    typed: { price: '18' },
    now: null,
    site: { price: '15.00', original_price: '20.00' },
    stored: { price: '18', original_price: '20.00' },
  },
  {
    what: 'inherited, and given its own by a colleague',
    own: false,
    now: { price: '9.00' },
    stored: { price: '9.00' },
  },
])('a ticked price $what', ({ own = true, typed = {}, now, site = {}, stored }) => {
  const known = rule(shown)
  const variant = { id: 1, service_item_id: 1, variant_name: '短款', status: 1 }
  const rules = { own: own ? [known] : [], effective: [known] }
  const row = Object.assign(
    variantPriceRow(variant, plan(3, 5), rules, 21, () => true),
    typed,
  )
  const current = { own: now ? [rule({ ...shown, ...now })] : [], effective: [rule({ ...shown, ...site })] }
  expect(pricesToSave([row], plan(3, 5).key, current)).toEqual(stored ? [{ variant_id: 1, ...shown, ...stored }] : [])
})

test('a price has up to eight digits and two decimals', () => {
  expect(['0', '12', '12.5', '12.50', '12345678.99'].filter(text => !isPrice(text))).toEqual([])
  expect(['', '123456789', '1.234', '-1', '12.', '.5', '1,5', '1 2'].filter(isPrice)).toEqual([])
})
