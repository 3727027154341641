import {
  cancelProductionBatch,
  completeProductionBatch,
  createProductionBatch,
  getProductionBatch,
  getProductionBatches,
  type NewProductionBatch,
  type ProductionBatch,
  type ProductionStartResult,
  startProductionBatch,
  startReadyProduction,
} from '../../api/production'
import { actOrFind } from '../../common/carryOut'

// An answer that is late or lost says nothing: the stores' money may have moved. Each deed is looked for then.

const blocked = ({ items = [] }: ProductionBatch) => items.filter(({ status }) => status === 'BLOCKED').length

/** Looked at afterwards: those that were held back and are so no more have begun. */
const found = (batch: ProductionBatch, triedBefore: number): ProductionStartResult => ({
  batch,
  result: { success_count: triedBefore - blocked(batch), blocked_count: blocked(batch) },
})

export const start = (before: ProductionBatch) =>
  actOrFind(
    () => startProductionBatch(before.id),
    async () => {
      const batch = await getProductionBatch(before.id)
      const isRetry = before.status === 'PROCESSING'
      const tried = isRetry ? blocked(before) : before.item_count
      const hasBegun = batch.status === 'PROCESSING' && (!isRetry || blocked(batch) < tried)
      return hasBegun ? found(batch, tried) : undefined
    },
  )

export const complete = ({ id }: ProductionBatch) =>
  actOrFind(
    () => completeProductionBatch(id),
    async () => {
      const batch = await getProductionBatch(id)
      return batch.status === 'COMPLETED' ? batch : undefined
    },
  )

export const cancel = ({ id }: ProductionBatch) =>
  actOrFind(
    async () => {
      await cancelProductionBatch(id)
      return true
    },
    async () => (await getProductionBatch(id)).status === 'CANCELLED' || undefined,
  )

const newest = async (factory_id: number) =>
  (await getProductionBatches({ factory_id, page: 1, limit: 1, status: '' })).data[0]

const wait = (seconds: number) => new Promise(resolve => setTimeout(resolve, seconds * 1000))

/**
 * Pressed again, it would begin with the next 200 garments. So a batch that is still being charged is waited for, by
 * those who may read batches.
 */
export async function startReady(factoryId: number, mayLook: boolean): Promise<ProductionStartResult> {
  if (!mayLook) return startReadyProduction(factoryId)
  const before = await newest(factoryId)
  return actOrFind(
    () => startReadyProduction(factoryId),
    async () => {
      for (let tries = 0; tries < 5; tries++) {
        const last = await newest(factoryId)
        if (last && last.id !== before?.id && last.status === 'PROCESSING') {
          return found(await getProductionBatch(last.id), last.item_count)
        }
        await wait(2)
      }
      return undefined
    },
  )
}

/** By the codes of its garments, since a garment is in one batch at most. */
export async function create(batch: NewProductionBatch, codes: ReadonlySet<string>): Promise<ProductionBatch> {
  return actOrFind(
    () => createProductionBatch(batch),
    async () => {
      const last = await newest(batch.factory_id)
      const made = last && (await getProductionBatch(last.id))
      const isOurs = made?.items?.length === codes.size && made.items.every(one => codes.has(one.factory_item_code))
      return isOurs ? made : undefined
    },
  )
}
