import {
  cancelProductionBatch,
  completeProductionBatch,
  createProductionBatch,
  getProductionBatch,
  getProductionBatches,
  getProductionCandidates,
  type NewProductionBatch,
  type ProductionBatch,
  type ProductionStartResult,
  startProductionBatch,
  startReadyProduction,
} from '../../api/production'
import { findRow } from '../../common/lists/allRows'
import { actOrFind, byTheBooks, repeatableWrite } from '../../common/deeds/actOrFind'
import { shareRun } from '../../common/deeds/shareRun'
import { isRefusal } from '../../core/client'
import { mostInBatch } from './production'

// If an answer is late or lost, the batch may have been started all the same, and the stores charged. So every action
// here looks whether it was carried out.

const wait = (seconds: number) => new Promise(resolve => setTimeout(resolve, seconds * 1000))

/**
 * Looks for ten seconds: charging for 200 garments can take longer than an answer is awaited, and a lost connection
 * needs a moment to return.
 */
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

/** The result of a start, worked out from the batch: whatever was tried and isn't blocked has begun. */
const startResult = (batch: ProductionBatch, tried: number): ProductionStartResult => ({
  batch,
  result: { success_count: tried - blocked(batch), blocked_count: blocked(batch) },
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
        return hasBegun ? startResult(batch, tried) : undefined
      }),
  )

export const complete = ({ id }: ProductionBatch) =>
  byTheBooks(
    () => completeProductionBatch(id),
    async () => {
      const batch = await getProductionBatch(id)
      return batch.status === 'COMPLETED' ? batch : undefined
    },
  )

export const cancel = ({ id }: ProductionBatch) =>
  byTheBooks(
    async () => {
      await cancelProductionBatch(id)
      return true
    },
    async () => (await getProductionBatch(id)).status === 'CANCELLED' || undefined,
  )

const newestId = async (factory_id: number) =>
  (await getProductionBatches({ factory_id, page: 1, limit: 1, status: '' })).data[0]?.id ?? 0

/** The state before a batch was made, by which the new batch is recognised. */
interface Before {
  lastBatch: number
  /** Codes of the garments that waited. */
  codes: ReadonlySet<string>
}

/**
 * Finds the batch that was made since then. Colleagues make batches, too: the right one holds at least `count` of the
 * garments that waited.
 */
async function batchSince(
  { lastBatch, codes }: Before,
  factory_id: number,
  count: number,
  fits: (batch: ProductionBatch) => boolean,
): Promise<ProductionBatch | undefined> {
  const made: ProductionBatch[] = []
  // Reads on until the last batch known before.
  await findRow(
    query => getProductionBatches({ ...query, factory_id, status: '' }),
    batch => {
      if (batch.id > lastBatch && batch.item_count >= count && fits(batch)) made.push(batch)
      return batch.id <= lastBatch
    },
  )
  for (const { id } of made) {
    const batch = await getProductionBatch(id)
    if (count && count <= (batch.items ?? []).filter(one => codes.has(one.factory_item_code)).length) return batch
  }
  return undefined
}

/** Whether none of the waiting garments waited then. A start in doubt from that time doesn't concern them. */
const isNewWork = (then: Before, now: Before) =>
  now.codes.size > 0 && ![...now.codes].some(code => then.codes.has(code))

/** Batches made in the dialog. They may hold all garments that waited, but must not be taken for a one-click start. */
const madeByHand = new Set<number>()

const starters = new Map<number, ReturnType<typeof starterFor>>()

/** Starts up to 200 waiting garments. A factory has one such start at a time, even if the screen is left meanwhile. */
export function startWaiting(factoryId: number, mayLook: boolean): Promise<ProductionStartResult> {
  const start = starters.get(factoryId) ?? starterFor(factoryId)
  starters.set(factoryId, start)
  return start(mayLook)
}

/**
 * After a start without an answer, another one would begin the next 200 garments. So first the outcome of the former is
 * looked up, until it is known. That takes the permission to read batches.
 */
function starterFor(factoryId: number) {
  /** The state before a start that got no answer; undefined when no start is in doubt. */
  let doubt: Before | undefined

  const waiting = async () => new Set((await getProductionCandidates(factoryId)).map(one => one.factory_item_code))

  async function look(before: Before): Promise<ProductionStartResult | undefined> {
    const count = Math.min(mostInBatch, before.codes.size)
    const isStart = ({ id, status }: ProductionBatch) => status === 'PROCESSING' && !madeByHand.has(id)
    const batch = await batchSince(before, factoryId, count, isStart)
    return batch && startResult(batch, batch.item_count)
  }

  /**
   * Ends the doubt if all garments still wait a minute later. By then even a slow start would have charged for them, so
   * there was none, and a batch like it that appears later is a colleague's.
   */
  async function forgetIdle(before: Before): Promise<void> {
    await wait(60)
    const now = await waiting().catch(() => new Set())
    if (doubt === before && [...before.codes].every(code => now.has(code))) doubt = undefined
  }

  return shareRun(async (mayLook: boolean) => {
    if (!mayLook) return startReadyProduction(factoryId)
    const before = { lastBatch: await newestId(factoryId), codes: await waiting() }
    const begun = doubt && !isNewWork(doubt, before) && (await look(doubt))
    if (begun) {
      doubt = undefined
      return begun
    }
    try {
      const started = await actOrFind(
        () => startReadyProduction(factoryId),
        () => lookAgain(() => look(before)),
      )
      doubt = undefined
      return started
    } catch (error) {
      // A refusal says nothing about an earlier start without an answer: that one stays in doubt.
      if (!isRefusal(error)) {
        doubt = before
        void forgetIdle(before)
      }
      throw error
    }
  })
}

/** Creates the batch of one dialog. Without an answer it is found by its garments: each is in one batch at most. */
export function creation(mayLook: boolean) {
  const write = repeatableWrite()
  let lastBatch: number | undefined
  return async (batch: NewProductionBatch, codes: ReadonlySet<string>): Promise<ProductionBatch> => {
    if (mayLook) lastBatch ??= await newestId(batch.factory_id)
    const isAsTyped = ({ item_count, batch_name, status }: ProductionBatch) =>
      item_count === codes.size && (batch_name || '') === batch.batch_name && status !== 'CANCELLED'
    const made = await write(
      () => createProductionBatch(batch),
      async () =>
        lastBatch === undefined ? undefined : batchSince({ lastBatch, codes }, batch.factory_id, codes.size, isAsTyped),
      batch.remark,
    )
    madeByHand.add(made.id)
    return made
  }
}
