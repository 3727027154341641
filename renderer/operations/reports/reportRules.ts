import { countDays, type Period, todayChina } from '../../common/values/days'

/** Why no report can be asked for this period; empty if one can. */
export function rangeError(range: Period | null, today = todayChina()): string {
  const [start, end] = range ?? []
  if (!start || !end) return '请选择开始和结束日期。'
  if (![start, end].every(day => /^\d{4}-\d\d-\d\d$/.test(day)) || start > end) return '日期范围无效。'
  if (countDays(start, end) > 90) return '一次最多查询 90 天，请缩短日期范围。'
  return end > today ? '结束日期不能晚于今天。' : ''
}

type Tone = 'rising' | 'falling' | 'neutral'

/** Compares a figure with the period before. Figures can be negative: a smaller loss is a rise. */
export function againstPeriodBefore(current: number, previous: number): { text: string; tone: Tone } {
  if (previous === 0) return { text: current === 0 ? '持平' : '上期无数据', tone: 'neutral' }
  const change = ((current - previous) / Math.abs(previous)) * 100
  const size = `${Math.abs(change).toFixed(1)}%`
  if (change === 0) return { text: `— ${size}`, tone: 'neutral' }
  return change > 0 ? { text: `↑ ${size}`, tone: 'rising' } : { text: `↓ ${size}`, tone: 'falling' }
}

interface Day {
  date: string
  previous_date?: string
}

/** At most ten groups of days, as equal as they can be; charts draw one point for each. */
export function groupDays<Row extends Day>(rows: readonly Row[]) {
  const count = Math.min(10, rows.length)
  return Array.from({ length: count }, (_, at) => {
    const days = rows.slice(Math.floor((at * rows.length) / count), Math.floor(((at + 1) * rows.length) / count))
    const [first, last] = [days[0], days.at(-1)]
    const span = (from = '', to = '') => (from === to ? from : `${from} ～ ${to}`)
    return {
      days,
      label: first?.date.slice(5) ?? '',
      range: span(first?.date, last?.date),
      previousRange: span(first?.previous_date, last?.previous_date),
    }
  })
}

/** The share in percent, such as 12.5. Where the whole is 0, it is 0.0. */
export const share = (part: number, whole: number) => (whole > 0 ? (part / whole) * 100 : 0).toFixed(1)

export const groupingHint = (days: readonly unknown[]) =>
  days.length > 10 ? '多日分组汇总，逐日数据见下方' : '逐日统计'

export const statusColors: Partial<Record<string, string>> = {
  PROCESSING: '#147ef0',
  PARTIAL_READY: '#ffae42',
  READY: '#875df0',
  COMPLETED: '#24afc2',
  CANCELLED: '#9aabc1',
  ABNORMAL: '#f45a6d',
}
export const otherColor = '#9aabc1'
