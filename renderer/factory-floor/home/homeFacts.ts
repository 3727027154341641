import { wholeNumber } from '../../common/values/wholeNumber'
import type { Overview, PartState } from './useOverview'

type Total = keyof Overview['totals']

export interface StageCard {
  key: Total
  label: string
  unit: string
  hint: string
}

export const summaryCards: StageCard[] = [
  { key: 'inbound', label: '待入厂工单', unit: '单', hint: '等待交接核验' },
  { key: 'waitingOrders', label: '待生产工单', unit: '单', hint: '已签收可加工' },
  { key: 'processing', label: '生产中', unit: '批', hint: '当前生产批次' },
  { key: 'outbound', label: '待出厂', unit: '件', hint: '已完工待核验' },
]

export const processSteps: StageCard[] = [
  { key: 'inbound', label: '入厂核验', unit: '单', hint: '待核验工单' },
  { key: 'candidates', label: '待安排生产', unit: '件', hint: '可加工衣物' },
  { key: 'processing', label: '生产加工', unit: '批', hint: '进行中批次' },
  { key: 'outbound', label: '包装出厂', unit: '件', hint: '待出厂衣物' },
]

const stateHints: Partial<Record<PartState, string>> = {
  loading: '正在加载…',
  denied: '无查看权限',
  error: '数据获取失败',
}

/** A stage's figure, or the reason why there is none. */
export function shownStage(overview: Overview, { key, unit, hint }: StageCard) {
  const { state } = key === 'waitingOrders' ? overview.candidates : overview[key]
  const isReady = state === 'ready'
  return {
    value: isReady ? wholeNumber(overview.totals[key]) : '—',
    unit: isReady ? unit : '',
    hint: stateHints[state] ?? hint,
  }
}

const groups = [
  { name: '待处理', color: '#1680ef', statuses: ['DRAFT', 'SENT', 'RECEIVED'] },
  { name: '生产中', color: '#11b886', statuses: ['PROCESSING'] },
  { name: '已出厂', color: '#8452ee', statuses: ['OUT', 'STORE_RECEIVED'] },
  { name: '已完成', color: '#ff9b32', statuses: ['COMPLETED'] },
  { name: '其他', color: '#b8c6d8', statuses: [] as string[] },
]

/** How many orders are in each group of states. Shares are rounded one by one, so their sum may not be exactly 100. */
export function statusSegments(orders: readonly { status?: string }[]) {
  const named = groups.flatMap(({ statuses }) => statuses)
  return groups
    .map(({ name, color, statuses }) => {
      const count = orders.filter(({ status = '' }) =>
        statuses.length ? statuses.includes(status) : !named.includes(status),
      ).length
      return { name, color, count, share: String(Math.round((count / orders.length) * 100)) }
    })
    .filter(({ count }) => count > 0)
}
