import { expect, test } from 'vitest'
import type { ManualAdjustment } from '../../../renderer/api/orders'
import { memberPrice, type PricedCoupon, type PricedGarment, priceOrder } from './pricing'

const garment = (sale_price: string, more: Partial<PricedGarment> & { original?: string } = {}): PricedGarment => ({
  cell: { sale_price, original_price: more.original ?? null },
  extras: [],
  ...more,
})
const percent = (price_value: string) => ({ price_type: 'percent', price_value }) as const
const fixed = (price_value: string) => ({ price_type: 'fixed', price_value }) as const
const card = (allocated_amount: string, include_extra = false) => ({ allocated_amount, include_extra })

const to = (target_amount: string, item_index: number | null = null): ManualAdjustment => ({
  target_amount,
  item_index,
  scope: item_index === null ? 'ORDER' : 'ITEM',
  reason_code: 'ROUNDING',
  remark: '',
})
const coupon = (coupon_type: string, coupon_value: string, threshold_amount = '0.00'): PricedCoupon<PricedGarment> => ({
  coupon_type,
  coupon_value,
  threshold_amount,
  fits: ({ cell }) => cell.original_price === null,
})

interface Case {
  what: string
  garments: PricedGarment[]
  coupon?: PricedCoupon<PricedGarment>
  change?: ManualAdjustment
  /** The expected amount of each garment, in cents. */
  amounts: number[]
  /** The expected total before discounts; by default the sum of the amounts. */
  total?: number
  prepaid?: number
}

const tens = ['10.00', '10.00', '10.00'].map(price => garment(price))
const steps = ['10.00', '20.00', '30.00'].map(price => garment(price))

test.each<Case>([
  { what: 'a percentage as an extra', garments: [garment('10.05', { extras: [percent('12.5')] })], amounts: [1131] },
  { what: 'half a cent', garments: [garment('1.01', { extras: [percent('50.00'), fixed('5')] })], amounts: [652] },
  { what: 'an offer', garments: [garment('40.00', { original: '50.00' })], amounts: [4000], total: 5000 },
  {
    what: 'cards with and without extras',
    garments: [false, true].map(all => garment('30.00', { extras: [fixed('5.00')], card: card('20.00', all) })),
    amounts: [2500, 2000],
    total: 7000,
    prepaid: 4000,
  },
  { what: 'a lower order', garments: steps, change: to('54.00'), amounts: [900, 1800, 2700], total: 6000 },
  { what: 'one cent less', garments: tens, change: to('29.99'), amounts: [1000, 1000, 999], total: 3000 },
  { what: 'nearly nothing', garments: tens, change: to('0.01'), amounts: [1, 0, 0], total: 3000 },
  { what: 'a gift', garments: tens, change: to('0'), amounts: [0, 0, 0], total: 3000 },
  { what: 'one lower garment', garments: steps, change: to('5.50', 1), amounts: [1000, 550, 3000], total: 6000 },
  {
    what: 'a lower order beside a card',
    garments: [garment('30.00', { card: card('20.00') }), garment('10.00')],
    change: to('21.00'),
    amounts: [2000, 100],
    total: 4000,
    prepaid: 2000,
  },
  {
    what: 'a coupon of 15 %',
    garments: steps,
    coupon: coupon('PERCENT', '85'),
    amounts: [850, 1700, 2550],
    total: 6000,
  },
  { what: 'a fixed price', garments: tens, coupon: coupon('FIXED_PRICE', '9'), amounts: [300, 300, 300], total: 3000 },
  { what: 'a coupon too dear', garments: tens, coupon: coupon('REDUCE', '5', '30.01'), amounts: [1000, 1000, 1000] },
  {
    what: 'a coupon that is for one garment of three, then a lower order',
    garments: [garment('20.00', { original: '25.00' }), garment('30.00', { card: card('10.00') }), garment('20.00')],
    coupon: coupon('REDUCE', '5.00'),
    change: to('38.00'),
    amounts: [1600, 1000, 1200],
    total: 7500,
    prepaid: 1000,
  },
])('$what: $amounts', ({ garments, coupon, change, amounts, total, prepaid = 0 }) => {
  const price = priceOrder(garments, coupon, change)
  const payable = amounts.reduce((sum, amount) => sum + amount, 0)
  expect(price.garments.map(({ amount }) => amount)).toEqual(amounts)
  expect(price).toMatchObject({ payable, total: total ?? payable, prepaid })
})

test.each([
  { garments: tens, change: to('30.00'), refusal: '人工改价只能降低应付金额' },
  { garments: tens, change: to('12.345'), refusal: '请输入正确的改后金额，最多两位小数' },
  { garments: tens, change: to('1', 3), refusal: '人工改价只能降低应付金额' },
  { garments: [garment('9', { card: card('8') }), ...tens], change: to('7'), refusal: '不能低于已使用的预付权益金额' },
  { garments: [garment('9', { card: card('8') })], change: to('7', 0), refusal: '已使用预付权益的衣物不能人工改价' },
  { garments: tens, coupon: coupon('REDUCE', '1'), change: to('7', 0), refusal: '已选优惠券时仅支持整单改价' },
])('a change to $change.target_amount is refused: $refusal', ({ garments, coupon, change, refusal }) => {
  expect(() => priceOrder(garments, coupon, change)).toThrow(refusal)
})

test.each([
  { price: '15.00', original: null, percent: 88, sale_price: '13.20', original_price: '15.00' },
  { price: '15.00', original: '18.00', percent: '95.50', sale_price: '14.33', original_price: '18.00' },
  { price: '15.00', original: null, percent: 100, sale_price: '15.00', original_price: null },
])('who pays $percent % of $price pays $sale_price', ({ price, original, percent, ...paid }) => {
  expect(memberPrice(price, original, percent)).toEqual(paid)
})
