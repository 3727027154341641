import type { FactoryPricePlan, FactoryPricePlanInput } from '../../api/pricePlans'
import { dateOnly } from '../../common/values/time'

/** One to eight digits, and at most two decimals. */
export const isPrice = (text: string) => /^\d{1,8}(\.\d{1,2})?$/.test(text)

type Period = Pick<FactoryPricePlan, 'start_time' | 'end_time'>

export function formatPeriod({ start_time, end_time }: Period): string {
  const day = (time: number | null) => (time ? dateOnly(time, 'china') : '不限')
  return start_time || end_time ? `${day(start_time)} 至 ${day(end_time)}` : '长期有效'
}

export function planComplaint({ plan_name, is_default, status, start_time, end_time }: FactoryPricePlanInput) {
  if (!plan_name) return { field: 'name', text: '请输入方案名称' }
  if (is_default === 1 && status === 0) return { field: 'default', text: '默认方案必须启用' }
  const isTime = (time: number | null) => time === null || (Number.isInteger(time) && time > 0)
  const isInOrder = start_time === null || end_time === null || start_time < end_time
  if (!isTime(start_time) || !isTime(end_time) || !isInOrder) return { field: 'period', text: '请检查方案有效期' }
}
