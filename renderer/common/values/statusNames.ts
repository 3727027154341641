import type { FactoryItemStatus } from '../../api/orders'
import { payStatusNames } from '../../../bridge/pay-status'

// The names of all that orders, garments, payments, refunds and uses of cards can be. Every screen takes them here.

const names = (table: Record<string, string>) => new Map(Object.entries(table))

/** Includes the events of an order's timeline. */
const statusNames = names({
  PROCESSING: '处理中',
  PARTIAL_READY: '部分待取',
  READY: '待取衣',
  COMPLETED: '已完成',
  ABNORMAL: '异常',
  CANCELLED: '已取消',
  RACK_COMPLETE: '上挂完成',
  ORDER_COMPLETE: '订单完成',
  ORDER_CANCEL: '取消订单',
  CREATE: '开单',
})

const payNames = names(payStatusNames)

const refundNames = names({
  PENDING: '退款处理中',
  SUCCESS: '退款成功',
  FAILED: '退款失败，请联系管理员',
  CLOSED: '退款已关闭，请联系管理员',
})

const redemptionNames = names({
  LOCKED: '卡项已锁定',
  USED: '卡项已核销',
  RELEASED: '卡项已释放',
  REVERSED: '卡项已退回',
})

/** A garment's way through a partner factory, in its order. */
export const FACTORY_STATUS_LABELS: Record<FactoryItemStatus | 'UNKNOWN', string> = {
  WAIT_FACTORY: '待送厂',
  FACTORY_SENT: '已送厂',
  FACTORY_RECEIVED: '工厂已收',
  FACTORY_PROCESSING: '工厂洗护中',
  FACTORY_OUT: '工厂已出厂',
  STORE_RECEIVED: '已回店',
  READY: '待取衣',
  COMPLETED: '已完成',
  ABNORMAL: '异常',
  UNKNOWN: '状态待同步',
}

type Status = string | null | undefined

// A status without a name is shown as it came, except that of a card's use: there the line does without it.
export const statusLabel = (status: Status) => (status && (statusNames.get(status) ?? status)) || '—'
export const payStatusLabel = (status: Status) => (status && (payNames.get(status) ?? status)) || '—'
export const refundStatusLabel = (status: string) => refundNames.get(status) ?? status
export const redemptionStatusLabel = (status: string) => redemptionNames.get(status) ?? ''
