import { expect, test } from 'vitest'
import type { LaundryOrderDetail, LaundryOrderItem, OrderPayment } from '../api/orders'
import { canRecordPayment, cancelUnavailableReason, isSettled, detailRackCandidates } from './orderRules'
import { factoryProgressText, orderAgeHint, orderProcessBadge } from './orderTexts'
import { testItem, testOrder } from './testOrder'

const payment = (facts: Partial<OrderPayment> = {}): OrderPayment => ({
  ...{ payment_no: 'POS1', pay_type: 'WECHAT', amount: '25.00', status: 'SUCCESS', pay_time: 1, trade_id: 9 },
  ...facts,
})
const paid: Partial<LaundryOrderDetail> = { pay_status: 'PAID', paid_amount: '25.00', payments: [payment()] }

test.each<[string, Partial<LaundryOrderDetail>, string]>([
  ['untouched and unpaid', {}, ''],
  ['paid online in one piece', paid, ''],
  ['cancelled', { order_status: 'CANCELLED' }, '订单已取消'],
  ['not by this user', { can_cancel_order: 0 }, '仅店主或本店店长可以取消未付款订单'],
  ['paid, not by this user', { ...paid, can_cancel_order: false }, '已付款订单仅店主可以取消'],
  ['one garment hangs', { items: [testItem(), testItem({ rack_status: 'RACKED' })] }, '衣物已进入上挂'],
  ['at the factory', { items: [testItem({ process_mode: 'FACTORY' })] }, '衣物已进入上挂'],
  ['a payment is open', { payments: [payment({ status: 'PENDING' })] }, '订单存在待确认付款'],
  ['money went back', { ...paid, refund_amount: '5.00' }, '订单已有退款记录'],
  ['paid in part', { ...paid, pay_status: 'PARTIAL', paid_amount: '10.00' }, '订单尚未全额付清'],
  ['two payments', { ...paid, payments: [payment(), payment()] }, '订单存在多笔付款'],
  ['paid in cash', { ...paid, payments: [payment({ pay_type: 'CASH' })] }, '订单已付款，但该笔收款没有'],
  ['paid to the till, not online', { ...paid, payments: [payment({ trade_id: 0 })] }, '订单已付款，但该笔收款没有'],
  ['no garments', { items: [] }, '当前订单付款记录需核对'],
])('cancelling an order: %s', (_, facts, reason) => {
  const said = cancelUnavailableReason(testOrder(facts))
  expect(said.startsWith(reason) && !!said === !!reason, said).toBe(true)
})

test('only garments in the store can be marked as ready, and only while their order is being processed', () => {
  const items = [
    testItem({ id: 1 }),
    testItem({ id: 2, item_status: 'READY' }),
    testItem({ id: 3, process_mode: 'FACTORY', factory_status: 'FACTORY_OUT' }),
    testItem({ id: 4, process_mode: 'FACTORY', factory_status: 'STORE_RECEIVED' }),
  ]
  const ids = (order_status: LaundryOrderDetail['order_status']) =>
    detailRackCandidates(testOrder({ order_status, items })).map(({ id }) => id)
  expect(ids('PARTIAL_READY')).toEqual([1, 4])
  expect(ids('ABNORMAL')).toEqual([])
})

test.each<[Partial<LaundryOrderDetail>, boolean, boolean]>([
  [{}, false, true],
  [{ pay_status: 'PARTIAL', paid_amount: '24.99' }, false, true],
  [paid, true, false],
  [{ ...paid, pay_status: 'PARTIAL_REFUND', refund_amount: '0.01' }, false, false],
  [{ order_status: 'CANCELLED' }, false, false],
  [{ payable_amount: '0.00' }, true, false],
])('%o is settled: %s, takes money: %s', (facts, settled, takesMoney) => {
  const order = testOrder(facts)
  expect([isSettled(order), canRecordPayment(order)]).toEqual([settled, takesMoney])
})

test('the states at the factory are listed in their order, with counts if there are several garments', () => {
  const away = (factory_status: LaundryOrderItem['factory_status'], facts = {}) =>
    testItem({ process_mode: 'FACTORY', factory_status, ...facts })
  expect(factoryProgressText([testItem(), away('FACTORY_SENT')])).toBe('代洗：已送厂')
  expect(
    factoryProgressText([
      away('STORE_RECEIVED'),
      away(''),
      away('FACTORY_SENT'),
      away('FACTORY_SENT'),
      away('FACTORY_OUT', { item_status: 'ABNORMAL' }),
    ]),
  ).toBe('代洗：已送厂 2件 · 已回店 1件 · 异常 1件 · 状态待同步 1件')
  expect([[testItem()], [away('')], [testItem(), away('')]].map(orderProcessBadge)).toEqual(['', '代洗', '混合'])
})

test.each<[number, LaundryOrderDetail['order_status'], string | undefined]>([
  [2.9, 'PROCESSING', undefined],
  [3, 'COMPLETED', '已开单 3 天'],
  [8, 'READY', '逾期未取 8 天'],
  [8, 'PARTIAL_READY', '处理超时 8 天'],
  [8, 'ABNORMAL', '已开单 8 天'],
  [8, 'COMPLETED', undefined],
])('after %s days an order that is %s says: %s', (days, order_status, text) => {
  const order = testOrder({ order_status })
  expect(orderAgeHint(order, order.create_time + days * 86_400)?.text).toBe(text)
})
