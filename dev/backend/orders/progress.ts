import type { PayScene, PayType } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { linesFor } from '../conveyors/conveyors'
import { cents, yuan } from '../money'
import type { State } from '../state'
import { cancelOrder, succeed } from './cancellation'
import type { Garment, Order, Refund } from './orders'
import { recordPayments } from './payments'
import { complete } from './pickup'
import { markReady } from './readying'

type Step = (order: Order, state: State, account: Account) => void
export type Progress = keyof typeof steps

/** Brings a new order to the given stage, at the times when that would have happened. */
export function advance(state: State, account: Account, order: Order, progress: Progress): void {
  for (const step of steps[progress]) step(order, state, account)
}

/** The steps that lead to each stage. */
const steps = {
  new: [],
  paid: [pay(1)],
  online: [pay(1, 'WECHAT')],
  partly: [pay(2)],
  factory: [pay(1), sendToFactory],
  abnormal: [pay(1), findDamage],
  racking: [pay(1), rack(2)],
  ready: [pay(1), rack(1)],
  owing: [pay(2), rack(1)],
  done: [pay(1), rack(1), collect],
  later: [rack(1), pay(1, undefined, 'PICKUP'), collect],
  fromBalance: [pay(1, 'BALANCE'), rack(1), collect],
  returned: [pay(1), rack(1), collect, refund],
  cancelled: [cancel],
  refunded: [pay(1, 'ALIPAY'), cancel],
} satisfies Record<string, Step[]>

// Hours from the order on. Whole days, so that everything happens during opening hours.
const hoursToPickup = 72
const hoursToReady = ({ factory_status }: Garment) => (factory_status ? 48 : 24)

const hoursAfter = ({ create_time }: Order, hours: number) =>
  Math.min(Math.floor(Date.now() / 1000), create_time + hours * 3600)

/** Pays the amount due, or a part of it (`part` 2: half), at once or at the pickup. */
function pay(part: number, by?: PayType, scene: PayScene = 'ORDER'): Step {
  return (order, state) => {
    const pay_type = by ?? payTypes[order.id % payTypes.length] ?? 'CASH'
    const payment_no = paymentNo(order.id)
    const amount = yuan(Math.floor((cents(order.payable_amount) - cents(order.paid_amount)) / part))
    if (amount === '0.00') return
    const time = scene === 'PICKUP' ? hoursAfter(order, hoursToPickup) : hoursAfter(order, 1 / 60)
    recordPayments(state, order, [{ pay_type, amount, payment_no }], scene, time)
    // Online payments have a trade id, by which they can be refunded.
    if (by && by !== 'BALANCE') for (const payment of order.payments) payment.trade_id = 900_000 + order.id
  }
}

export const paymentNo = (orderId: number) => `POS${orderId.toString(16).padStart(32, '0')}`

const payTypes: PayType[] = ['WECHAT', 'CASH', 'WECHAT', 'ALIPAY', 'WECHAT', 'ALIPAY', 'CASH', 'OTHER']

/** Marks garments for the factory as sent; `bagUp` creates their factory orders. */
function sendToFactory(order: Order): void {
  for (const item of order.items) if (item.factory_status) item.factory_status = 'FACTORY_SENT'
}

function findDamage(order: Order): void {
  order.order_status = 'ABNORMAL'
  for (const item of order.items.slice(0, 1)) {
    item.item_status = 'ABNORMAL'
    item.remark = '洗前发现破洞，等待顾客确认'
  }
}

/** Makes all garments ready, or a part of them (`part` 2: half). */
function rack(part: number): Step {
  return (order, state) => {
    for (const garment of order.items.slice(0, Math.ceil(order.items.length / part))) {
      if (garment.factory_status) garment.factory_status = 'STORE_RECEIVED'
      const lines = linesFor(state, order.store_id, garment.category_id)
      const line = lines.find(({ status }) => status === 1)
      const placement = line
        ? { conveyor_id: line.id }
        : { manual_override: 1, remark: lines.length ? '输送线检修' : '已放入普通待取区' }
      markReady(state, order, garment, placement, hoursAfter(order, hoursToReady(garment)))
    }
  }
}

function collect(order: Order, state: State, account: Account): void {
  complete(state, account, order, hoursAfter(order, hoursToPickup))
}

/** Leaves alone what can't be cancelled: an order with garments for the factory, or one that a card was used for. */
function cancel(order: Order, state: State): void {
  if (order.redemptions.length || order.items.some(({ process_mode }) => process_mode !== 'LOCAL')) return
  const pending = cancelOrder(state, order, '顾客临时取消，衣物已退还', hoursAfter(order, 1))
  if (pending) succeed(order, pending, hoursAfter(order, 2))
}

/** Refunds a fifth of the last payment, for example for a lost button. */
function refund(order: Order): void {
  const payment = order.payments.at(-1)
  if (!payment || payment.pay_type === 'MARKETING_PREPAID') return
  const refund: Refund = {
    id: order.id,
    status: 'PENDING',
    refund_amount: yuan(Math.floor(cents(payment.amount) / 5)),
    payment_no: payment.payment_no,
    refund_time: 0,
  }
  order.refunds.push(refund)
  succeed(order, refund, hoursAfter(order, hoursToPickup + 1))
}
