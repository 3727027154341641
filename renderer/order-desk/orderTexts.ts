import { displaySlotCode } from '../../bridge/slot-codes'
import type { LaundryOrder, LaundryOrderItem, PayType } from '../api/orders'
import { payTypeNames } from '../common/values/payTypeNames'
import { FACTORY_STATUS_LABELS, statusLabel } from '../common/values/statusNames'

type FactoryStatusKey = keyof typeof FACTORY_STATUS_LABELS

function factoryStatusKey({ item_status, factory_status }: LaundryOrderItem): FactoryStatusKey {
  if (item_status === 'ABNORMAL') return 'ABNORMAL'
  return factory_status && Object.hasOwn(FACTORY_STATUS_LABELS, factory_status) ? factory_status : 'UNKNOWN'
}

const factoryItemStatusLabel = (item: LaundryOrderItem) =>
  item.process_mode === 'FACTORY' ? FACTORY_STATUS_LABELS[factoryStatusKey(item)] : ''

export const itemStatusText = (item: LaundryOrderItem) => factoryItemStatusLabel(item) || statusLabel(item.item_status)

/** The progress of the garments that a factory washes; empty when there are none. */
export function factoryProgressText(items: readonly LaundryOrderItem[]): string {
  const keys = items.filter(({ process_mode }) => process_mode === 'FACTORY').map(factoryStatusKey)
  if (!keys.length) return ''
  const parts = Object.entries(FACTORY_STATUS_LABELS).flatMap(([key, name]) => {
    const count = keys.filter(one => one === key).length
    if (!count) return []
    return keys.length > 1 ? `${name} ${count}件` : name
  })
  return `代洗：${parts.join(' · ')}`
}

export function orderProcessBadge(items: readonly LaundryOrderItem[]): string {
  const ways = new Set(items.map(({ process_mode }) => process_mode).filter(Boolean))
  if (!ways.has('FACTORY')) return ''
  return ways.size === 1 ? '代洗' : '混合'
}

export const itemProcessBadge = ({ process_mode }: LaundryOrderItem) =>
  process_mode === 'FACTORY' ? '工厂代洗' : process_mode === 'LOCAL' ? '本店洗' : ''

export const itemCodeText = ({ item_code, id }: Pick<LaundryOrderItem, 'item_code' | 'id'>) =>
  item_code || `衣物 #${id}`

/** The line and the slot on which the garment hangs; empty if it hangs on none. */
export const slotText = ({ conveyor_name, conveyor_slot_code }: LaundryOrderItem) =>
  conveyor_slot_code && `${conveyor_name || '输送线'} · ${displaySlotCode(conveyor_slot_code)}`

/** Payments by card are called "卡项" at the order desk, which is shorter than their usual name. */
export const payTypeName = (type: PayType) => (type === 'MARKETING_PREPAID' ? '卡项' : (payTypeNames[type] ?? '其他'))

export const paymentMethodsText = (methods: readonly PayType[] = []) => methods.map(payTypeName).join(' + ')

const day = 86_400

/** Tells how old an order is, once that is three days. `late`: it should have been finished or collected by now. */
export function orderAgeHint(
  { create_time, picked_up_at, order_status }: LaundryOrder,
  now = Date.now() / 1000,
): { text: string; late?: 'pickup' | 'processing' } | null {
  if (!(create_time > 0)) return null
  const days = Math.floor((now - create_time) / day)
  if (days < 3) return null
  const age = { text: `已开单 ${days} 天` }
  if (days < 7) return age
  if (picked_up_at > 0 || order_status === 'COMPLETED' || order_status === 'CANCELLED') return null
  if (order_status === 'READY') return { text: `逾期未取 ${days} 天`, late: 'pickup' }
  if (order_status === 'PROCESSING' || order_status === 'PARTIAL_READY') {
    return { text: `处理超时 ${days} 天`, late: 'processing' }
  }
  return age
}
