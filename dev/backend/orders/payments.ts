import type { OrderPaymentState, PaymentLeg, PayScene } from '../../../renderer/api/orders'
import { places } from '../conveyors/conveyors'
import { type Call, Refusal, type Routes } from '../frame'
import { changeBalance } from '../members/balance'
import { cents, readCents, sum, yuan } from '../money'
import { earlier, remember } from '../once'
import { notify } from '../serviceAccount/sms'
import type { State } from '../state'
import { type Order, orderOf, shownOrder } from './orders'

/** How a clerk can take money. Cards are charged when the order is created. */
const takenBy = ['CASH', 'WECHAT', 'ALIPAY', 'BALANCE', 'OTHER']

/** Money is taken at the counter and at the order desk, so either permission is enough. */
const mayTakeMoney = ['laundry_order_add', 'laundry_order_list']

export function paymentRoutes({ admin }: Routes, state: State) {
  const books = (order: Order): OrderPaymentState => ({
    order: shownOrder(order, places(state)),
    payments: order.payments,
  })

  admin.get('laundry/order/:id/payment', mayTakeMoney, ({ account, id }) => books(orderOf(state, account, id)))
  admin.post(
    'laundry/order/:id/payment/record',
    mayTakeMoney,
    ({ account, id, body }: Call<{ pay_scene: PayScene; payments: PaymentLeg[] }>) => {
      const order = orderOf(state, account, id)
      recordPayments(state, order, body.payments ?? [], body.pay_scene)
      if (order.pay_status === 'PAID') notify(state, order, 'consumption')
      return books(order)
    },
  )
}

/** Records all payments or none. Those that were recorded before under their number stay as they are. */
export function recordPayments(
  state: State,
  order: Order,
  legs: PaymentLeg[],
  pay_scene: PayScene = 'ORDER',
  now = Date.now() / 1000,
): void {
  if (legs.length < 1 || legs.length > 10) throw new Refusal('请添加 1 至 10 笔收款记录')
  if (new Set(legs.map(({ payment_no }) => payment_no)).size < legs.length) throw new Refusal('收款编号重复', 409)
  const asked = ({ pay_type, amount }: PaymentLeg) => [order.id, pay_type, readCents(amount)]
  const fresh = legs.filter(leg => !earlier(state, leg.payment_no, asked(leg)))
  if (!fresh.length) return

  if (fresh.some(({ amount }) => !readCents(amount))) throw new Refusal('请输入大于零的有效收款金额')
  if (fresh.some(({ pay_type }) => !takenBy.includes(pay_type))) throw new Refusal('不支持的收款方式')

  if (order.order_status === 'COMPLETED' || order.order_status === 'CANCELLED') throw new Refusal('订单状态已变化')
  const due = cents(order.payable_amount) - cents(order.paid_amount)
  if (sum(fresh.map(({ amount }) => cents(amount))) > due) {
    throw new Refusal(`收款金额不能超过待收金额 ¥${yuan(due)}`)
  }
  const fromBalance = sum(fresh.filter(leg => leg.pay_type === 'BALANCE').map(({ amount }) => cents(amount)))
  const member = state.members.find(({ member_id }) => member_id === order.member_id)
  if (fromBalance && !member) throw new Refusal('非会员订单不能使用会员余额')
  if (member && fromBalance > cents(member.balance)) throw new Refusal('会员余额不足')

  const pay_time = Math.floor(now)
  if (member && fromBalance) {
    const entry = { from_type: 'ORDER_PAY', from_type_name: '订单支付', memo: order.order_no, create_time: pay_time }
    changeBalance(state, member, -fromBalance, entry)
  }
  order.payments.push(
    ...fresh.map(({ pay_type, amount, payment_no }) => ({
      pay_type,
      pay_scene,
      payment_no,
      pay_time,
      amount: yuan(cents(amount)),
      status: 'SUCCESS',
    })),
  )
  settle(order)
  for (const leg of fresh) remember(state, leg.payment_no, asked(leg))
}

/** Updates the order's paid and refunded amounts, and its payment state. */
export function settle(order: Order): void {
  const done = order.payments.filter(({ status }) => status === 'SUCCESS')
  const paid = sum(done.map(({ amount }) => cents(amount)))
  const back = sum(order.refunds.map(({ status, refund_amount }) => (status === 'SUCCESS' ? cents(refund_amount) : 0)))
  order.paid_amount = yuan(paid)
  order.refund_amount = yuan(back)
  order.pay_status = back
    ? back < paid
      ? 'PARTIAL_REFUND'
      : 'REFUNDED'
    : paid >= cents(order.payable_amount)
      ? 'PAID'
      : paid
        ? 'PARTIAL'
        : 'UNPAID'
  order.payment_methods = [...new Set(done.map(({ pay_type }) => pay_type))]
  order.last_pay_time = Math.max(0, ...done.map(({ pay_time }) => pay_time))
}
