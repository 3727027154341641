import { get, getPage, post } from '../core/client'
import { withLists } from './whole'

// What a factory washes together. Amounts are yuan, times are Unix seconds, 0 or missing: not yet.

/** A garment that the factory has signed in and not yet begun to wash. */
export interface ProductionCandidate {
  id: number
  factory_order_id: number
  factory_order_no: string
  /** As on the garment's label. */
  factory_item_code: string
  service_name: string
  wash_method_name?: string
  service_level_name?: string
  source_store_name: string
  /** What the store pays for it when the washing begins. */
  settlement_price: string
}

export type ProductionBatchStatus = 'DRAFT' | 'READY' | 'PROCESSING' | 'COMPLETED' | 'CANCELLED'

export interface ProductionBatch {
  id: number
  batch_no: string
  batch_name: string
  factory_name: string
  item_count: number
  status: ProductionBatchStatus
  status_name: string
  create_time: number
  started_at?: number
  completed_at?: number
  /** Comes with the detail, a start and a completion. */
  items?: ProductionBatchItem[]
}

export interface ProductionBatchItem {
  factory_item_code: string
  factory_order_no: string
  service_name: string
  wash_method_name: string
  settlement_price: string
  /** BLOCKED: held back at the start, for the store's money or the garment's state. */
  status: string
  status_name: string
  block_reason: string
}

export interface ProductionStartResult {
  batch: ProductionBatch
  /** Of this start alone. */
  result: { success_count: number; blocked_count: number }
}

export interface ProductionQuery {
  factory_id: number
  page: number
  limit: number
  /** Empty: all batches. */
  keyword?: string
  status: ProductionBatchStatus | ''
}

export interface NewProductionBatch {
  factory_id: number
  /** The ids of 1 to 200 candidates. */
  item_ids: readonly number[]
  batch_name: string
  remark: string
}

export async function getProductionCandidates(factoryId: number): Promise<ProductionCandidate[]> {
  const rows = await get<ProductionCandidate[] | null>('laundry/factory/production/candidates', {
    factory_id: factoryId,
  })
  return Array.isArray(rows) ? rows : []
}
export const getProductionBatches = (query: ProductionQuery) =>
  getPage<ProductionBatch>('laundry/factory/production', query)
const wholeBatch = (batch: ProductionBatch) => withLists(batch, 'items')
const started = (answer: ProductionStartResult) => ({ ...answer, batch: wholeBatch(answer.batch) })

export const getProductionBatch = async (id: number) =>
  wholeBatch(await get<ProductionBatch>(`laundry/factory/production/${id}`))
export const createProductionBatch = (batch: NewProductionBatch) =>
  post<ProductionBatch>('laundry/factory/production', batch)

/** Charges each garment to its store once, however often the batch is started. */
export const startProductionBatch = async (id: number) =>
  started(await post<ProductionStartResult>(`laundry/factory/production/${id}/start`, {}))
/** Makes a batch of what waits, at most 200 garments, and starts it. */
export const startReadyProduction = async (factoryId: number) =>
  started(await post<ProductionStartResult>('laundry/factory/production/start-ready', { factory_id: factoryId }))
export const completeProductionBatch = async (id: number) =>
  wholeBatch(await post<ProductionBatch>(`laundry/factory/production/${id}/complete`, {}))

export const cancelProductionBatch = (id: number) => post(`laundry/factory/production/${id}/cancel`, {})
