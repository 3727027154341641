import type { LaundryOrder, LaundryOrderDetail, LaundryOrderItem, OrderPayment } from '../api/orders'
import { moneyCents } from '../common/values/money'

// What an order's state allows at the desk. The back-end checks its own rules again.

/** Whether the garment can be put where its customer will collect it. One from a factory must have come back first. */
export const isRackCandidate = ({ item_status, process_mode, factory_status }: LaundryOrderItem) =>
  item_status === 'PROCESSING' &&
  (process_mode === 'LOCAL' || (process_mode === 'FACTORY' && factory_status === 'STORE_RECEIVED'))

export const detailRackCandidates = ({ order_status, items }: LaundryOrder) =>
  order_status === 'PROCESSING' || order_status === 'PARTIAL_READY' ? items.filter(isRackCandidate) : []

export const rackedCount = ({ items }: LaundryOrder) =>
  items.filter(({ item_status }) => item_status === 'READY' || item_status === 'COMPLETED').length

export const completedCount = ({ items }: LaundryOrder) =>
  items.filter(({ item_status }) => item_status === 'COMPLETED').length

export const isSettled = ({ paid_amount, refund_amount, payable_amount }: LaundryOrder) =>
  moneyCents(paid_amount) - moneyCents(refund_amount) >= moneyCents(payable_amount)

/** What was refunded isn't asked for again, though the order isn't settled without it. */
export const outstandingCents = ({ payable_amount, paid_amount }: LaundryOrder) =>
  Math.max(0, moneyCents(payable_amount) - moneyCents(paid_amount))

export const canRecordPayment = (order: LaundryOrder) =>
  (order.pay_status === 'UNPAID' || order.pay_status === 'PARTIAL') &&
  order.order_status !== 'COMPLETED' &&
  order.order_status !== 'CANCELLED' &&
  outstandingCents(order) > 0

/** Why the order can't be cancelled here: the first that applies, or nothing when it can. */
export function cancelUnavailableReason(order: LaundryOrderDetail): string {
  const { order_status, pay_status, items, refunds } = order
  const paid = moneyCents(order.paid_amount)
  const received = order.payments.filter(({ status }) => status === 'SUCCESS')
  const obstacles: [applies: boolean, text: string][] = [
    [order_status === 'CANCELLED', '订单已取消'],
    [order_status === 'COMPLETED', '订单已完成，不能取消'],
    [!Number(order.can_cancel_order), paid ? '已付款订单仅店主可以取消' : '仅店主或本店店长可以取消未付款订单'],
    [order_status !== 'PROCESSING', '衣物已进入处理流程，请通过售后处理'],
    [!items.every(isUntouched), '衣物已进入上挂或其他处理流程，请通过售后处理'],
    [order.payments.some(({ status }) => status === 'PENDING'), '订单存在待确认付款，请核对支付结果后再处理'],
    [refunds.length > 0 || moneyCents(order.refund_amount) > 0, '订单已有退款记录，请核对退款状态后处理'],
    [
      paid > 0 && (pay_status !== 'PAID' || paid !== moneyCents(order.payable_amount)),
      '订单尚未全额付清，请核对付款记录后处理',
    ],
    [paid > 0 && received.length !== 1, '订单存在多笔付款或付款记录不完整，暂不能自动原路退款'],
    [
      paid > 0 && !received.every(canGoBack),
      '订单已付款，但该笔收款没有可用于原路退款的线上支付交易，请联系店主核对后处理',
    ],
    [!items.length || (!paid && pay_status !== 'UNPAID'), '当前订单付款记录需核对，暂不能自动取消'],
  ]
  return obstacles.find(([applies]) => applies)?.[1] ?? ''
}

const isUntouched = ({ item_status, process_mode, rack_status }: LaundryOrderItem) =>
  item_status === 'PROCESSING' && process_mode === 'LOCAL' && rack_status === 'UNRACKED'

/** Whether the payment can be refunded the way it was made. */
const canGoBack = ({ pay_type, trade_id }: OrderPayment) =>
  (pay_type === 'WECHAT' || pay_type === 'ALIPAY') && Number(trade_id) > 0
