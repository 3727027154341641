import type { LaundryOrder, OrderPayment } from '../api/orders'
import { formatCents, sumAmounts } from '../common/values/money'
import { payTypeNames } from '../common/values/payTypeNames'
import { stamp } from '../common/values/time'

/** How an order left the checkout. */
export interface Settlement {
  order: Pick<LaundryOrder, 'order_no' | 'item_count' | 'create_time'>
  amounts: { subtotal: number; discount: number; payable: number }
  /** All that was ever paid for the order, by the customer's cards too. */
  paidCents: number
  /** Those that were registered just now; if none was, all that the order has. */
  payments: readonly OrderPayment[]
}

type Line = [label: string, value: string]

const outcome = ({ paidCents, amounts }: Settlement) => {
  if (paidCents > 0) return paidCents < amounts.payable ? 'partly' : 'paid'
  return amounts.payable === 0 ? 'free' : 'unpaid'
}

const texts = {
  partly: {
    title: '收款登记成功',
    heading: '部分收款已登记',
    line: '订单已创建，收款记录已保存，余款可在取衣时补收',
    ending: '收款已登记',
    farewell: '感谢您的光临，期待下次再来！',
  },
  paid: {
    title: '收款登记成功',
    heading: '收款登记成功',
    line: '订单已创建，收款记录已保存',
    ending: '收款已登记',
    farewell: '感谢您的光临，期待下次再来！',
  },
  free: {
    title: '零元开单成功',
    heading: '零元开单成功',
    line: '订单已创建，本单无需收款',
    ending: '零元订单已创建',
    farewell: '感谢您的光临，期待下次再来！',
  },
  unpaid: {
    title: '未付款开单成功',
    heading: '未付款开单成功',
    line: '订单已创建，当前未付款，可在后续收款或取衣时补收',
    ending: '未付款订单已创建',
    farewell: '请在取衣前完成收款',
  },
}

/** All that the success panel says. */
export function settlementTexts(settlement: Settlement) {
  const { order, amounts, paidCents, payments } = settlement
  const how = outcome(settlement)
  const hasPaid = paidCents > 0
  const registered = sumAmounts(payments.map(({ amount }) => amount))
  const labels = new Set(payments.map(({ pay_type }) => payTypeNames[pay_type] ?? pay_type))
  const method = hasPaid ? [...labels].join(' + ') || '—' : how === 'free' ? '无需收款' : '未付款'
  const details: Line[] = [
    ['商品总额', `¥${formatCents(amounts.subtotal)}`],
    ['优惠合计', `-¥${formatCents(amounts.discount)}`],
    ['应付金额', `¥${formatCents(amounts.payable)}`],
    ['本次登记', `¥${registered}`],
    ...(paidCents < amounts.payable ? [['待收金额', `¥${formatCents(amounts.payable - paidCents)}`] as Line] : []),
    ['收款方式', method],
    hasPaid
      ? ['登记时间', stamp(Math.max(0, ...payments.map(({ pay_time }) => pay_time)))]
      : ['开单时间', stamp(order.create_time)],
  ]
  return {
    ...texts[how],
    leavesDue: paidCents < amounts.payable,
    amount: how === 'unpaid' ? `待收 ¥ ${formatCents(amounts.payable)}` : `¥ ${registered}`,
    createdAt: stamp(order.create_time),
    facts: [
      ['订单号', order.order_no],
      ['衣物数量', `${order.item_count} 件`],
      [hasPaid ? '本次收款' : '付款状态', method],
    ] as Line[],
    details,
  }
}

/** The message when an order is settled without a payment that was taken now. */
export function settlementMessage(settlement: Settlement): string {
  const { order, amounts, paidCents, payments } = settlement
  const how = () => {
    if (amounts.payable === 0) return '已零元开单'
    if (paidCents === 0) return '已开单，当前未付款'
    if (payments.every(({ pay_type }) => pay_type === 'MARKETING_PREPAID')) return '已使用营销权益开单'
    const dueCents = amounts.payable - paidCents
    return `已开单，已收 ¥${formatCents(paidCents)}${dueCents > 0 ? `，待收 ¥${formatCents(dueCents)}` : ''}`
  }
  return `订单 ${order.order_no} ${how()}`
}
