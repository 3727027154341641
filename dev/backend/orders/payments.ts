import type { OrderPayment, OrderPaymentState, PaymentLeg } from '../../../renderer/api/orders'
import { type Call, Refusal, type Routes } from '../frame'
import { changeBalance } from '../members/members'
import { cents, readCents, sum, yuan } from '../money'
import { type Order, orderOf } from './orders'
import type { State } from '../state'

/** What a clerk may have taken. Cards pay by themselves, when the order is made. */
const takenBy = ['CASH', 'WECHAT', 'ALIPAY', 'BALANCE', 'OTHER']

/** At the counter and at the order desk. */
const mayTakeMoney = ['laundry_order_add', 'laundry_order_list']

export function paymentRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/order/:id/payment', mayTakeMoney, ({ account, id }) => books(orderOf(state, account, id)))
  admin.post(
    'laundry/order/:id/payment/record',
    mayTakeMoney,
    ({ account, id, body }: Call<{ payments: PaymentLeg[] }>) => {
      const order = orderOf(state, account, id)
      recordPayments(state, order, body.payments ?? [])
      return books(order)
    },
  )
}

const books = (order: Order): OrderPaymentState => ({ order, payments: order.payments })

/** All of them or none. What is booked under its number already stays as it is. */
export function recordPayments(state: State, order: Order, legs: PaymentLeg[], now = Date.now() / 1000): void {
  if (legs.length < 1 || legs.length > 10) throw new Refusal('请添加 1 至 10 笔收款记录')
  if (new Set(legs.map(({ payment_no }) => payment_no)).size < legs.length) throw new Refusal('收款编号重复', 409)
  const fresh = legs.filter(leg => !isBooked(state, order, leg))
  if (!fresh.length) return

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
  addPayments(
    order,
    fresh.map(({ pay_type, amount, payment_no }) => ({
      ...{ pay_type, payment_no, pay_time },
      amount: yuan(cents(amount)),
      status: 'SUCCESS',
    })),
  )
}

/** Also tells a payment that can't be booked at all. */
function isBooked(state: State, order: Order, { payment_no, pay_type, amount }: PaymentLeg): boolean {
  if (!readCents(amount)) throw new Refusal('请输入大于零的有效收款金额')
  if (!takenBy.includes(pay_type)) throw new Refusal('不支持的收款方式')
  if (!/^POS[0-9a-f]{32}$/.test(payment_no)) throw new Refusal('收款编号无效')
  const payer = state.orders.find(({ payments }) => payments.some(payment => payment.payment_no === payment_no))
  const known = payer?.payments.find(payment => payment.payment_no === payment_no)
  if (!known) return false
  if (payer === order && known.pay_type === pay_type && cents(known.amount) === cents(amount)) return true
  throw new Refusal('收款编号已用于另一笔收款', 409)
}

/** Brings what the order says of its payments up to date. */
export function addPayments(order: Order, payments: OrderPayment[]): void {
  order.payments.push(...payments)
  const done = order.payments.filter(({ status }) => status === 'SUCCESS')
  const paid = sum(done.map(({ amount }) => cents(amount)))
  order.paid_amount = yuan(paid)
  order.pay_status = paid >= cents(order.payable_amount) ? 'PAID' : paid > 0 ? 'PARTIAL' : 'UNPAID'
  order.payment_methods = [...new Set(done.map(({ pay_type }) => pay_type))]
  order.last_pay_time = Math.max(0, ...done.map(({ pay_time }) => pay_time))
}
