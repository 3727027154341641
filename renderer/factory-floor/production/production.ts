import type { ProductionBatchStatus, ProductionCandidate } from '../../api/production'
import { matches } from '../../common/lists/matches'

export const batchStatuses: { status: ProductionBatchStatus; label: string; color: string }[] = [
  { status: 'DRAFT', label: '草稿', color: 'var(--ink-faint)' },
  { status: 'READY', label: '待开始', color: 'var(--attention)' },
  { status: 'PROCESSING', label: '加工中', color: 'var(--accent)' },
  { status: 'COMPLETED', label: '已完成', color: 'var(--good)' },
  { status: 'CANCELLED', label: '已取消', color: 'var(--line-strong)' },
]

const tones: Partial<Record<string, string>> = {
  COMPLETED: 'good',
  DONE: 'good',
  PROCESSING: '',
  READY: 'attention',
  PENDING: 'attention',
  BLOCKED: 'danger',
}
/** The look of a batch's or a garment's state. */
export const statusTone = (status: string) => tones[status] ?? 'quiet'

/** The back-end takes at most this many garments in a batch. */
export const mostInBatch = 200

/** The stations, each with the word that the names of its wash methods contain. */
const stationDefs = { 水洗: '水洗', 干洗: '干洗', 湿洗: '湿洗', 手洗: '手洗', 单烫: '烫' }
export type Station = keyof typeof stationDefs
export const stations = Object.keys(stationDefs) as Station[]

export const isFor = (station: Station, { wash_method_name }: Pick<ProductionCandidate, 'wash_method_name'>) =>
  !!wash_method_name?.includes(stationDefs[station])

export type BatchCounts = Record<ProductionBatchStatus, number | null>

export const knownTotal = (counts: BatchCounts) =>
  Object.values(counts).reduce<number>((sum, count) => sum + (count ?? 0), 0)

export function completionPercent(counts: BatchCounts): number {
  const total = knownTotal(counts)
  return total && Math.round(((counts.COMPLETED ?? 0) / total) * 100)
}

export function findCandidates(
  candidates: readonly ProductionCandidate[],
  station: Station | null,
  keyword: string,
): ProductionCandidate[] {
  return candidates.filter(
    candidate =>
      (!station || isFor(station, candidate)) &&
      matches(keyword, [candidate.factory_order_no, candidate.factory_item_code, candidate.service_name].join(' ')),
  )
}
