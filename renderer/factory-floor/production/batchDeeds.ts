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
import { shareRun } from '../../common/shareRun'
import { sureWrite } from '../../common/sureWrite'
import { isRefusal } from '../../core/client'

// An answer that is late or lost says nothing: the stores' money may have moved. Each deed is looked for then.

const wait = (seconds: number) => new Promise(resolve => setTimeout(resolve, seconds * 1000))

/** Two hundred garments are charged for longer than an answer is awaited, and a lost line takes a moment to return. */
async function lookAgain<Found>(look: () => Promise<Found | undefined>): Promise<Found | undefined> {
  const end = Date.now() + 10_000
  do {
    const found = await look().catch(() => undefined)
    if (found) return found
    await wait(2)
  } while (Date.now() < end)
  return undefined
}

const blocked = ({ items = [] }: ProductionBatch) => items.filter(({ status }) => status === 'BLOCKED').length

/** Looked at afterwards: those that were held back and are so no more have begun. */
const found = (batch: ProductionBatch, triedBefore: number): ProductionStartResult => ({
  batch,
  result: { success_count: triedBefore - blocked(batch), blocked_count: blocked(batch) },
})

export const start = (before: ProductionBatch) =>
  actOrFind(
    () => startProductionBatch(before.id),
    () =>
      lookAgain(async () => {
        const batch = await getProductionBatch(before.id)
        const isRetry = before.status === 'PROCESSING'
        const tried = isRetry ? blocked(before) : before.item_count
        const hasBegun = batch.status === 'PROCESSING' && (!isRetry || blocked(batch) < tried)
        return hasBegun ? found(batch, tried) : undefined
      }),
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

const starters = new Map<number, ReturnType<typeof starterFor>>()

/** A factory begins one such batch at a time, also when the screen was left and opened again meanwhile. */
export function startReady(factoryId: number, mayLook: boolean): Promise<ProductionStartResult> {
  const start = starters.get(factoryId) ?? starterFor(factoryId)
  starters.set(factoryId, start)
  return start(mayLook)
}

/**
 * Pressed again, it would begin with the next 200 garments. So what became of the first press is looked for until it is
 * known, by those who may read batches.
 */
function starterFor(factoryId: number) {
  /** The newest batch before a start of which nobody knows yet whether it was one. */
  let before: number | undefined

  async function look(): Promise<ProductionStartResult | undefined> {
    const last = await newest(factoryId)
    if (!last || last.id === before || last.status !== 'PROCESSING') return undefined
    return found(await getProductionBatch(last.id), last.item_count)
  }

  return shareRun(async (mayLook: boolean) => {
    if (!mayLook) return startReadyProduction(factoryId)
    const begun = before === undefined ? undefined : await look()
    before ??= (await newest(factoryId))?.id ?? 0
    try {
      const started =
        begun ??
        (await actOrFind(
          () => startReadyProduction(factoryId),
          () => lookAgain(look),
        ))
      before = undefined
      return started
    } catch (error) {
      if (isRefusal(error)) before = undefined
      throw error
    }
  })
}

/** For one dialog. A garment is in one batch at most, so its batch is known by its garments' codes. */
export function creation() {
  const write = sureWrite()
  return (batch: NewProductionBatch, codes: ReadonlySet<string>): Promise<ProductionBatch> =>
    write(
      () => createProductionBatch(batch),
      async () => {
        const last = await newest(batch.factory_id)
        const made = last && (await getProductionBatch(last.id))
        const isOurs = made?.items?.length === codes.size && made.items.every(one => codes.has(one.factory_item_code))
        return isOurs ? made : undefined
      },
    )
}
