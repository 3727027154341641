import type { CancelResult } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { type Call, Refusal, type Routes } from '../frame'
import { cents } from '../money'
import type { State } from '../state'
import { addEvent, type Order, orderOf, type Refund } from './orders'
import { settle } from './payments'

/** Everybody who can open an order can send these requests; the role in the store then decides. */
const mayAsk = 'laundry_order_info'

export function cancellationRoutes({ admin }: Routes, state: State) {
  admin.post(
    'laundry/order/:id/cancel',
    mayAsk,
    ({ account, id, body }: Call<{ reason: string; confirmed_not_started: number }>): CancelResult => {
      const order = orderOf(state, account, id)
      if (!mayCancel(account, order)) throw new Refusal('当前账号不能取消该订单', 403)
      if (body.confirmed_not_started !== 1) throw new Refusal('请确认衣物尚未开始洗护')
      if (!body.reason?.trim()) throw new Refusal('请填写取消原因')
      return { refund: cancelOrder(state, order, body.reason) }
    },
  )
  admin.post('laundry/order/:id/refund/:refundId/sync', mayAsk, ({ account, id, params }) => {
    const order = orderOf(state, account, id)
    const refund = order.refunds.find(refund => refund.id === Number(params.refundId))
    if (!refund) throw new Refusal('退款记录不存在')
    if (account.stores[order.store_id] !== 'OWNER') throw new Refusal('仅店主可以更新退款状态', 403)
    if (refund.status === 'PENDING') succeed(order, refund)
  })
}

/** Owners can cancel any order, store managers only unpaid ones. */
export function mayCancel({ stores }: Account, { store_id, paid_amount }: Order): boolean {
  const role = stores[store_id]
  return role === 'OWNER' || (role === 'STORE_MANAGER' && cents(paid_amount) === 0)
}

/** Cancels an order whose garments nobody has touched, and begins the refund of an online payment. */
export function cancelOrder(state: State, order: Order, remark: string, now = Date.now() / 1000): Refund | undefined {
  const untouched = order.items.every(
    item => item.item_status === 'PROCESSING' && item.process_mode === 'LOCAL' && item.rack_status === 'UNRACKED',
  )
  if (order.order_status !== 'PROCESSING' || !untouched) throw new Refusal('订单已开始处理，不能取消', 409)
  const [payment, ...others] = order.payments
  const isOnline = payment?.status === 'SUCCESS' && Number(payment.trade_id) > 0 && order.pay_status === 'PAID'
  if (payment && (!isOnline || others.length)) throw new Refusal('该订单的收款不能原路退回，请先核对退款方式')

  const create_time = Math.floor(now)
  order.order_status = 'CANCELLED'
  for (const item of order.items) item.item_status = 'CANCELLED'
  for (const { discount_type, source_id } of order.discounts) {
    const coupon = state.memberCoupons.find(({ id }) => discount_type === 'COUPON' && id === source_id)
    if (coupon) coupon.status = 'AVAILABLE'
  }
  addEvent(order, { action: 'ORDER_CANCEL', to_status: 'CANCELLED', summary: '订单已取消', remark, create_time })
  if (!payment) return undefined
  const refund: Refund = {
    id: order.id,
    status: 'PENDING',
    refund_amount: payment.amount,
    payment_no: payment.payment_no,
    refund_time: 0,
  }
  order.refunds.unshift(refund)
  return refund
}

/** Called when the platform has refunded the money. */
export function succeed(order: Order, refund: Refund, now = Date.now() / 1000): void {
  refund.status = 'SUCCESS'
  refund.refund_time = Math.floor(now)
  settle(order)
}
