import type { ShiftFigures, ShiftRecord } from '../../api/shifts'
import { formatMoney } from '../../common/values/money'

/** ¥ 1,234.50 and ¥ -3.50; a dash for anything but an amount with two decimals. */
const shiftMoney = (value: unknown) =>
  typeof value === 'string' && /^-?\d+\.\d\d$/.test(value) ? formatMoney(value).replace(/^(-?)¥/, '¥ $1') : '—'

interface Figure {
  field: keyof ShiftFigures
  label: string
}

export const totals: (Figure & { hint: string })[] = [
  { field: 'order_count', label: '订单数', hint: '本班新开有效订单' },
  { field: 'payable_amount', label: '应收金额', hint: '含尚未付清的订单' },
  { field: 'total_amount', label: '实收金额', hint: '成功收款，含旧单补款' },
  { field: 'refund_amount', label: '退款金额', hint: '本班成功退款' },
  { field: 'net_amount', label: '净收款', hint: '实收金额减退款金额' },
]

export const methods: Figure[] = [
  { field: 'cash_amount', label: '现金' },
  { field: 'wechat_amount', label: '微信' },
  { field: 'alipay_amount', label: '支付宝' },
  { field: 'balance_amount', label: '会员余额' },
  { field: 'points_amount', label: '积分折算金额' },
  { field: 'other_amount', label: '其他收款' },
]

export function shiftFigure(shift: Partial<ShiftFigures> | null | undefined, field: keyof ShiftFigures): string {
  return field === 'order_count' ? String(shift?.order_count ?? '—') : shiftMoney(shift?.[field])
}

export const countingRules = [
  '订单数、应收：本班新开且未取消的订单；挂单不计，未付清订单计入应收。',
  '实收：本班成功收款，含组合支付、旧订单补款；按实际收款方式分别统计。',
  '退款：本班成功退款，含旧订单退款；不从各方式收款毛额中扣除。',
  '净收款＝实收－退款，可能为负数；应收与实收的差额不等同于欠款。',
  '统计覆盖当前门店所有员工业务；积分展示折算金额，会员充值不计入订单收款。',
]

/** The words for a shift, its end and its person: as a running one, or as one that is closed for good. */
export const shiftWords = ({ is_snapshot }: Pick<ShiftRecord, 'is_snapshot'>) =>
  is_snapshot
    ? { tag: '已交班 · 固定快照', tone: 'good', end: '交班时间', person: '交班人' }
    : { tag: '进行中 · 预览', tone: '', end: '预览截止', person: '开班人' }
