import type { FactoryHandover, FactoryOrder, FactoryOrderItem } from '../../api/factory'
import { garmentCode } from '../../common/input/garmentCode'
import { matches } from '../../common/lists/matches'

const tones: Partial<Record<string, string>> = {
  ABNORMAL: 'danger',
  CANCELLED: 'danger',
  COMPLETED: 'good',
  STORE_RECEIVED: 'good',
  SENT: 'attention',
  DRAFT: 'attention',
  OUT: 'violet',
}
/** The look of an order's or a garment's state. */
export const orderTone = (status: string) => tones[status] ?? ''

const actions: Partial<Record<string, string>> = {
  CREATE: '创建工单',
  SEND: '门店发厂',
  FACTORY_RECEIVE: '工厂签收',
  FACTORY_RECEIVE_DIFF: '入厂交接差异',
  START_PROCESSING: '开始加工',
  FACTORY_OUT: '工厂出厂',
  STORE_RECEIVE: '门店签收',
  STORE_RECEIVE_DIFF: '回店交接差异',
  SETTLEMENT_REFUND: '工厂结算退款',
}
export const actionLabel = (code: string) => actions[code] ?? code

export interface ProgressStep {
  label: string
  /** Unix seconds; 0: none. */
  time: number
  state: 'done' | 'current' | 'pending'
  /** Shown when there is no time. */
  note: string
}

export function progressSteps(order: FactoryOrder): ProgressStep[] {
  const begun = (order.items ?? []).map(({ processing_time }) => Number(processing_time)).filter(time => time > 0)
  const logged = order.logs?.find(({ action_code }) => action_code === 'START_PROCESSING')?.create_time
  const steps = [
    { label: '收货分拣', time: order.factory_receive_time, during: 'SENT', wait: '待入厂' },
    { label: '洗护加工', time: begun.length ? Math.min(...begun) : logged, during: 'PROCESSING', wait: '进行中' },
    { label: '包装出厂', time: order.factory_out_time },
    { label: '门店签收', time: order.store_receive_time, during: 'OUT', wait: '待签收' },
  ]
  return steps.map(({ label, time, during, wait = '' }) => {
    const isCurrent = order.status === during
    return {
      label,
      time: Number(time) || 0,
      state: isCurrent ? 'current' : Number(time) ? 'done' : 'pending',
      note: isCurrent ? wait : '待开始',
    }
  })
}

/** The six services with the most garments, each with its count. */
export function garmentGroups(items: readonly FactoryOrderItem[]): { name: string; count: number }[] {
  const counts = new Map<string, number>()
  for (const { service_name } of items) {
    const name = service_name || '其他'
    counts.set(name, (counts.get(name) ?? 0) + 1)
  }
  return [...counts]
    .map(([name, count]) => ({ name, count }))
    .sort((one, other) => other.count - one.count)
    .slice(0, 6)
}

export function findItems(items: readonly FactoryOrderItem[], search: string): FactoryOrderItem[] {
  const typed = garmentCode(search)
  return items.filter(({ factory_item_code, service_name }) => matches(typed, `${factory_item_code} ${service_name}`))
}

export const abnormalItems = ({ items = [] }: FactoryOrder) => items.filter(({ status }) => status === 'ABNORMAL')
export const differentHandovers = ({ handovers = [] }: FactoryOrder) =>
  handovers.filter(({ diff_count }) => Number(diff_count) > 0)

export const countsOf = ({ planned_count, actual_count, diff_count }: FactoryHandover) =>
  `计划 ${planned_count} 件，实收 ${actual_count} 件${Number(diff_count) ? `，差异 ${diff_count} 件` : ''}`
