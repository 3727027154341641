import { expect, test } from 'vitest'
import {
  adjustmentAfterBasketChange,
  adjustmentComplaint,
  appliedAdjustment,
  formForItem,
  formForOrder,
  replacesAdjustment,
  type AdjustedOrder,
  type AdjustmentForm,
} from './manualAdjustment'
import { basketTotals } from './pricing'
import { card, coupon, shirtAt } from './testShop'

const items = [shirtAt('10.00'), shirtAt('20.00', { entitlement: card('20.00') }), shirtAt('30.00')]
const order = (more: Partial<AdjustedOrder> = {}): AdjustedOrder => ({
  items,
  totals: basketTotals({ items, coupon: more.hasCoupon ? coupon('50.00') : null, adjustment: null }),
  hasCoupon: false,
  applied: null,
  ...more,
})
const form = (more: Partial<AdjustmentForm>): AdjustmentForm => ({
  scope: 'ORDER',
  itemIndex: null,
  targetAmount: '50',
  reasonCode: 'ROUNDING',
  remark: '',
  ...more,
})

test.each<[Partial<AdjustmentForm>, string, Partial<AdjustedOrder>?]>([
  [{}, ''],
  [{ targetAmount: '20.00' }, ''],
  [{ targetAmount: '12.345' }, '请输入正确的改后金额，最多两位小数'],
  [{ targetAmount: '' }, '请输入正确的改后金额，最多两位小数'],
  [{ reasonCode: '' }, '请选择改价原因'],
  [{ reasonCode: 'OTHER', remark: '  ' }, '选择“其他”时请填写原因说明'],
  [{ targetAmount: '60.00' }, '人工改价只能降低应付金额'],
  [{ targetAmount: '50.00' }, '人工改价只能降低应付金额', { hasCoupon: true }],
  [{ targetAmount: '19.99' }, '改后整单金额不能低于已使用的预付权益金额'],
  [{ scope: 'ITEM', itemIndex: 2, targetAmount: '0' }, ''],
  [{ scope: 'ITEM', targetAmount: '1' }, '请选择要改价的衣物'],
  [{ scope: 'ITEM', itemIndex: 1, targetAmount: '1' }, '已使用预付权益的衣物不能人工改价'],
  [{ scope: 'ITEM', itemIndex: 2, targetAmount: '1' }, '已选优惠券时仅支持整单改价', { hasCoupon: true }],
])('%j: %s', (changed, refusal, state) =>
  expect(adjustmentComplaint(form(changed), order(state))?.text ?? '').toBe(refusal),
)

test('an amount that is too large to be sent is refused', () => {
  const dear = [shirtAt('99999999.00')]
  const state = { items: dear, totals: basketTotals({ items: dear, coupon: null, adjustment: null }) }
  const complaint = (targetAmount: string) => adjustmentComplaint(form({ targetAmount }), order(state))
  expect(complaint('10000000.00')?.text).toBe('改后金额超出支持范围')
  expect(complaint('9999999.99')).toBeUndefined()
})

test('a price change of one garment stays with it until the garment is altered', () => {
  const applied = appliedAdjustment(
    form({ scope: 'ITEM', itemIndex: 2, targetAmount: '12.5', remark: ' 补偿 ' }),
    items,
  )
  expect(applied).toMatchObject({ scope: 'ITEM', item_index: 2, target_amount: '12.50', remark: '补偿' })
  expect(adjustmentAfterBasketChange(applied, items.slice(1))).toMatchObject({ item_index: 1, target_amount: '12.50' })
  expect(adjustmentAfterBasketChange(applied, items.slice(0, 2))).toBeNull()
  expect(adjustmentAfterBasketChange(applied, [{ ...items[2]!, remark: '急' }])).toBeNull()

  const whole = appliedAdjustment(form({ targetAmount: '12' }), items)
  expect(whole).toMatchObject({ scope: 'ORDER', item_index: null, target_amount: '12.00' })
  expect(adjustmentAfterBasketChange(whole, [...items])).toBeNull()
})

test('the form opens with the price change that is set, or else with the present amount', () => {
  const applied = appliedAdjustment(form({ scope: 'ITEM', itemIndex: 2, targetAmount: '12.5' }), items)
  expect(formForOrder(order())).toMatchObject({ scope: 'ORDER', targetAmount: '60.00', reasonCode: '' })
  expect(formForOrder(order({ applied }))).toMatchObject({ scope: 'ITEM', itemIndex: 2, targetAmount: '12.50' })
  expect(formForItem(2, order({ applied }))).toMatchObject({ targetAmount: '12.50', reasonCode: 'ROUNDING' })
  expect(formForItem(0, order({ applied }))).toMatchObject({ scope: 'ITEM', itemIndex: 0, targetAmount: '10.00' })
  expect(formForItem(null, order())).toMatchObject({ scope: 'ITEM', itemIndex: null, targetAmount: '' })

  expect(replacesAdjustment(form({ scope: 'ITEM', itemIndex: 2 }), order({ applied }))).toBe(false)
  expect(replacesAdjustment(form({ scope: 'ITEM', itemIndex: 0 }), order({ applied }))).toBe(true)
  expect(replacesAdjustment(form({}), order({ applied }))).toBe(true)
  expect(replacesAdjustment(form({}), order())).toBe(false)
})
