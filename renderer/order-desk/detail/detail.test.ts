import { expect, test } from 'vitest'
import type { EntitlementRedemption, OrderDiscount, OrderPayment } from '../../api/orders'
import { testItem, testOrder } from '../testOrder'
import { cardPaymentBreakdown, discountBreakdown, ordinaryPaymentBreakdown, paymentMethodSummary } from './amounts'
import { groupedDetailTimeline } from './timeline'

const discount = (facts: Partial<OrderDiscount>): OrderDiscount => ({
  ...{ discount_type: 'COUPON', title: '新客券', source_id: 3, source_code: '', order_item_id: 0, remark: '' },
  ...{ discount_amount: '1.10', snapshot_json: null },
  ...facts,
})
const payment = (facts: Partial<OrderPayment>): OrderPayment => ({
  ...{ payment_no: '', pay_type: 'WECHAT', amount: '5.00', status: 'SUCCESS', pay_time: 1 },
  ...facts,
})
const redemption = (facts: Partial<EntitlementRedemption>): EntitlementRedemption => ({
  ...{ id: 1, entitlement_id: 4, redemption_no: 'RD1', order_item_id: 1, status: 'USED', quantity: 1 },
  ...{ allocated_amount: '9.90', original_amount: '18.00', snapshot_json: { entitlement_no: 'E4' } },
  ...{ locked_at: 60, used_at: 119, reversed_at: 0, update_time: 0 },
  ...facts,
})

test('amounts of one kind are added up, and what a card paid for isn’t among the discounts', () => {
  const order = testOrder({
    discounts: [
      discount({}),
      discount({ discount_amount: '0.20' }),
      discount({ discount_type: 'ACTIVITY', snapshot_json: { entitlement_id: 4 } }),
      discount({ discount_type: 'PROMOTION', discount_amount: '0.00' }),
      discount({
        discount_type: 'MANUAL',
        title: '',
        remark: '抹零',
        snapshot_json: { scope: 'ORDER', requested_before_amount: '53', requested_target_amount: '50', remark: '熟客' },
      }),
    ],
    payments: [
      payment({ pay_type: 'MARKETING_PREPAID', amount: '19.80' }),
      payment({}),
      payment({ pay_type: 'CASH', status: 'PENDING' }),
      payment({ amount: '0.03' }),
    ],
    redemptions: [redemption({}), redemption({}), redemption({ status: 'REVERSED' })],
  })
  expect(discountBreakdown(order)).toMatchObject([
    { tag: '优惠券', title: '新客券', cents: 130 },
    { tag: '人工改价', note: '整单改价 · ¥53.00 → ¥50.00 · 原因：抹零 · 备注：熟客' },
  ])
  expect(cardPaymentBreakdown(order)).toMatchObject([
    { tag: '卡项支付', title: '卡项 E4', note: '卡项已核销 2次 · 本次权益价值 ¥36.00', cents: 1980 },
    { tag: '卡项退回', cents: 990 },
  ])
  expect(ordinaryPaymentBreakdown(order)).toEqual([{ tag: '微信支付', cents: 503 }])
  expect(paymentMethodSummary(order)).toBe('卡项 + 微信')
})

test('the timeline groups events and uses of cards by minute', () => {
  const event = { id: 1, action: 'CREATE', summary: '', remark: '加急' }
  const order = testOrder({
    items: [testItem({ service_name: '羽绒服' })],
    timeline: [
      { ...event, create_time: 121 },
      { ...event, create_time: 61, to_status: 'PROCESSING' },
    ],
    redemptions: [redemption({}), redemption({ status: 'LOCKED', locked_at: 0 })],
  })
  expect(groupedDetailTimeline(order).map(({ rows }) => rows.map(({ who, what }) => `${who}：${what}`))).toEqual([
    ['整单：处理中 · 加急', '羽绒服：卡项已核销“卡项 E4”1次'],
    ['整单：开单 · 加急'],
  ])
})
