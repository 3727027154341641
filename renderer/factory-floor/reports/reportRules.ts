import type { FactoryReportOverview, FactoryStage } from '../../api/factoryReports'
import { countDays, type Period } from '../../common/values/days'

export function rangeError(range: Period | null): string {
  const [start, end] = range ?? []
  if (!start || !end) return '请选择统计日期范围'
  const days = countDays(start, end)
  return days >= 1 && days <= 90 ? '' : '统计日期需在 1 至 90 天内'
}

/** Multiplies before it divides: the other way round, floating-point errors would round some halves down. */
const percent = (part: number, whole: number) => (Math.round((part * 1000) / whole) / 10).toFixed(1)

export type Tone = 'rising' | 'falling' | 'neutral'

/** Sign and arrow follow the exact change, even if it is rounded to 0.0 %. */
export function compareText({ current = 0, previous = 0 }: { current?: number; previous?: number }) {
  if (!previous) return { text: current ? '上期无数据' : '与上期持平', tone: 'neutral' as Tone }
  const change = current - previous
  const [sign, arrow, tone]: [string, string, Tone] =
    change > 0 ? ['+', '↗', 'rising'] : change < 0 ? ['-', '↘', 'falling'] : ['', '', 'neutral']
  return { text: `较上期 ${sign}${percent(Math.abs(change), previous)}% ${arrow}`, tone }
}

export const series: { key: FactoryStage; name: string; color: string }[] = [
  { key: 'received', name: '入厂件数', color: '#0878ef' },
  { key: 'completed', name: '完工件数', color: '#16bf83' },
  { key: 'outbound', name: '出厂件数', color: '#fb932b' },
]

/** Two weeks are drawn day by day, more days in at most twelve groups. */
export function trendBuckets(trend: FactoryReportOverview['trend']) {
  const step = trend.length > 14 ? Math.ceil(trend.length / 12) : 1
  return Array.from({ length: Math.ceil(trend.length / step) }, (_, at) => {
    const days = trend.slice(at * step, (at + 1) * step)
    const [first = '', last = ''] = [days[0]?.date.slice(5), days.at(-1)?.date.slice(5)]
    const sum = (key: FactoryStage) => days.reduce((total, day) => total + day[key], 0)
    return {
      label: step > 1 ? `${first}~${last}` : first,
      received: sum('received'),
      completed: sum('completed'),
      outbound: sum('outbound'),
    }
  })
}

const ringColors = ['#0878ef', '#18c986', '#ff982e', '#8852ef', '#aab7cc']

/** At most five rows: if there are more methods, the fifth row sums up the rest. */
export function methodRows(methods: FactoryReportOverview['wash_methods']) {
  const total = methods.reduce((sum, { count }) => sum + count, 0)
  const others = methods.slice(4).reduce((sum, { count }) => sum + count, 0)
  const shown = methods.length > 5 ? [...methods.slice(0, 4), { name: '其他', count: others }] : methods
  return shown.map(({ name, count }, at) => ({
    name,
    count,
    share: percent(count, total),
    color: ringColors[at] ?? '',
  }))
}
