import { expect, test } from 'vitest'
import { basketGroups } from './basket'
import { basketGroupPayableCents, basketTotals, extraAmountCents, itemTotalCents, type PricedOrder } from './pricing'
import { card, catalogue, coupon, shirt, shirtAt } from './testShop'

const [express, stainRemoval] = shirt.extras
const change = (scope: 'ORDER' | 'ITEM', target_amount: string, item_index: number | null = null) => ({
  scope,
  item_index,
  target_amount,
  reason_code: 'ROUNDING',
  remark: '',
})
const totals = (order: Partial<PricedOrder>) => basketTotals({ items: [], coupon: null, adjustment: null, ...order })

test.each([
  ['percent', '12.5', 1005, 126],
  ['percent', '50', 101, 51],
  ['percent', '10.00', 4000, 400],
  ['fixed', '5', 1005, 500],
] as const)('an extra of %s %s on %i cents adds %i', (price_type, price_value, base, cents) => {
  expect(extraAmountCents({ id: 1, extra_name: '', price_type, price_value }, base)).toBe(cents)
})

test.each([
  { of: 'a plain shirt', item: shirtAt('10.05'), cents: 1005 },
  {
    of: 'two extras, both of the sale price',
    item: shirtAt('10.05', { extras: [express!, stainRemoval!] }),
    cents: 1631,
  },
  { of: 'a card', item: shirtAt('30.00', { entitlement: card('20.00') }), cents: 2000 },
  {
    of: 'a card without its extra',
    item: shirtAt('30.00', { entitlement: card('20.00'), extras: [stainRemoval!] }),
    cents: 2500,
  },
  {
    of: 'a card that covers extras',
    item: shirtAt('30.00', { entitlement: card('20.00', { include_extra: true }), extras: [stainRemoval!] }),
    cents: 2000,
  },
])('$of costs $cents', ({ item, cents }) => expect(itemTotalCents(item)).toBe(cents))

const listed = (price: string, original_price: string) => {
  const item = shirtAt(price)
  return { ...item, rule: { ...item.rule, original_price } }
}

test.each<{ of: string; order: Partial<PricedOrder>; expected: Partial<ReturnType<typeof basketTotals>> }>([
  {
    of: 'an empty basket',
    order: {},
    expected: { subtotalCents: 0, payableCents: 0, discountCents: 0, prepaidCents: 0 },
  },
  {
    of: 'a list price above the sale price',
    order: { items: [listed('40.00', '50.00'), shirtAt('10.00')] },
    expected: { subtotalCents: 6000, payableCents: 5000, discountCents: 1000 },
  },
  {
    of: 'a card with an extra beside a plain garment',
    order: { items: [shirtAt('30.00', { entitlement: card('20.00'), extras: [stainRemoval!] }), shirtAt('10.00')] },
    expected: { subtotalCents: 4500, payableCents: 3500, prepaidCents: 2000, fixedEntitlementCents: 2500 },
  },
  {
    of: 'a coupon and a change by hand after it',
    order: {
      items: [shirtAt('30.00'), shirtAt('30.00')],
      coupon: coupon('50.00'),
      adjustment: change('ORDER', '45.00'),
    },
    expected: {
      automaticPayableCents: 5000,
      payableCents: 4500,
      discountCents: 1500,
      manualAdjustmentDiscountCents: 500,
      basketManualDiscounts: [0, 0],
    },
  },
  {
    of: 'everything given away',
    order: { items: [shirtAt('30.00'), shirtAt('0.01')], adjustment: change('ORDER', '0.00') },
    expected: { payableCents: 0, discountCents: 3001, basketManualDiscounts: [3000, 1] },
  },
  {
    of: 'one garment changed',
    order: { items: [shirtAt('30.00'), shirtAt('20.00')], adjustment: change('ITEM', '12.50', 1) },
    expected: { payableCents: 4250, basketManualDiscounts: [0, 750] },
  },
  {
    of: 'a change of a garment that is gone',
    order: { items: [shirtAt('30.00')], adjustment: change('ITEM', '12.50', 1) },
    expected: { payableCents: 3000, basketManualDiscounts: [0] },
  },
  {
    of: 'three garments sharing one cent',
    order: { items: [shirtAt('10.00'), shirtAt('10.00'), shirtAt('10.00')], adjustment: change('ORDER', '29.99') },
    expected: { basketManualDiscounts: [0, 0, 1] },
  },
  {
    of: 'a change that spares the garment with a card',
    order: {
      items: [shirtAt('10.00'), shirtAt('20.00'), shirtAt('90.00', { entitlement: card('90.00') })],
      adjustment: change('ORDER', '117.00'),
    },
    expected: { basketManualDiscounts: [100, 200, 0], payableCents: 11700 },
  },
  {
    of: 'the largest amounts',
    order: { items: [shirtAt('9999999.99'), shirtAt('9999999.99')], adjustment: change('ORDER', '9999999.99') },
    expected: { payableCents: 999999999, basketManualDiscounts: [499999999, 500000000] },
  },
])('$of', ({ order, expected }) => expect(totals(order)).toMatchObject(expected))

test('an entry of the basket shows its garments’ share, and a coupon only if there is one garment', () => {
  const pair = [shirtAt('10.00'), shirtAt('20.00'), shirtAt('10.00')]
  const [tens, twenty] = basketGroups(pair, catalogue.attributes)
  const lowered = totals({ items: pair, adjustment: change('ORDER', '36.00') })
  expect(basketGroupPayableCents(tens!, lowered, null)).toBe(1800)
  expect(basketGroupPayableCents(twenty!, lowered, null)).toBe(1800)

  const [one] = basketGroups([pair[0]!], catalogue.attributes)
  const quote = coupon('7.00')
  expect(basketGroupPayableCents(one!, totals({ items: [pair[0]!], coupon: quote }), quote)).toBe(700)
  expect(basketGroupPayableCents(tens!, totals({ items: pair, coupon: quote }), quote)).toBe(2000)
})
