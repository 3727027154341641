// What changes orders. An answer can be lost though the deed was done: then the orders themselves are asked.
import {
  batchMarkOrderItemsReady,
  markOrderItemReady,
  type GarmentScanResult,
  type ReadyPlacement,
} from '../api/garments'
import {
  batchCompleteLaundryOrders,
  cancelLaundryOrder,
  completeLaundryOrder,
  getOrderDetail,
  type BatchEntry,
  type BatchResult,
  type CancelResult,
  type LaundryOrderDetail,
  type LaundryOrderItem,
} from '../api/orders'
import { actOrFind, byTheBooks } from '../common/deeds/actOrFind'
import { countResults, succeeded } from './batchResult'
import { isInDoubt, oweTag, placing, takeTag } from './garmentTags'

export const completeOrder = (id: number): Promise<unknown> =>
  byTheBooks<unknown>(
    () => completeLaundryOrder(id),
    async () => (await getOrderDetail(id)).order_status === 'COMPLETED' || undefined,
  )

export const cancelOrder = (id: number, reason: string): Promise<CancelResult> =>
  byTheBooks(
    () => cancelLaundryOrder(id, reason),
    async () => {
      const { order_status, refunds } = await getOrderDetail(id)
      return order_status === 'CANCELLED' ? { refund: refunds[0] } : undefined
    },
  )

/** Some of the orders at a time, so that other requests needn't wait behind a hundred. */
async function readOrders(ids: readonly number[]): Promise<LaundryOrderDetail[]> {
  const orders: LaundryOrderDetail[] = []
  await aFewAtATime(ids, async id => void orders.push(await getOrderDetail(id)))
  return orders
}

export async function aFewAtATime<Entry>(entries: readonly Entry[], work: (entry: Entry) => Promise<void>) {
  const queue = entries.values()
  const worker = async () => {
    for (const entry of queue) await work(entry)
  }
  await Promise.all([worker(), worker(), worker()])
}

const batchOf = (ids: readonly number[], isDone: (id: number) => boolean): BatchResult | undefined =>
  ids.some(isDone) ? countResults(ids.map(id => ({ id, success: isDone(id), code: '' }))) : undefined

export const completeOrders = (ids: readonly number[]): Promise<BatchResult> =>
  actOrFind(
    () => batchCompleteLaundryOrders(ids),
    async () => {
      const orders = await readOrders(ids)
      return batchOf(ids, id => orders.some(order => order.id === id && order.order_status === 'COMPLETED'))
    },
  )

/** At most 100 garments, of the orders named. */
export const rackGarments = (itemIds: readonly number[], orderIds: readonly number[]): Promise<BatchResult> =>
  actOrFind(
    () => batchMarkOrderItemsReady(itemIds),
    async () => {
      const items = (await readOrders(orderIds)).flatMap(order => order.items)
      return batchOf(itemIds, id => items.some(item => item.id === id && item.item_status === 'READY'))
    },
  )

/** As its order has it. */
export const readGarment = async ({ item_id, order_id }: GarmentScanResult): Promise<LaundryOrderItem | undefined> =>
  (await getOrderDetail(order_id)).items.find(({ id }) => id === item_id)

/**
 * Puts one garment where it will be collected. `isNew` is false when it has its place from before: from a try without an
 * answer, which `needsTag` tells, or from a colleague.
 */
export async function rackGarment(garment: GarmentScanResult, placement: ReadyPlacement) {
  const { item_id } = garment
  // After such a try even a refusal may be about what that one did.
  const act = isInDoubt(item_id) ? byTheBooks : actOrFind
  const { storage_mode, item_changed } = await placing([item_id], () =>
    act(
      () => markOrderItemReady(item_id, placement),
      async () => {
        const item = await readGarment(garment)
        if (item?.item_status !== 'READY') return undefined
        // By a try without an answer: this one, or one before it.
        oweTag(item_id)
        return { storage_mode: item.conveyor_slot_code ? 'CONVEYOR' : '', item_changed: false }
      },
    ),
  )
  const isNew = Number(item_changed) > 0
  return { storage_mode, isNew, needsTag: takeTag(item_id, isNew) }
}

/** All garments of an order, in portions. What was done before a portion failed is done; then `failure` says why. */
export async function rackAll(order: LaundryOrderDetail, itemIds: readonly number[]) {
  const results: BatchEntry[] = []
  for (let start = 0; start < itemIds.length; start += 100) {
    const portion = itemIds.slice(start, start + 100)
    try {
      const answered = await placing(portion, () => rackGarments(portion, [order.id]))
      results.push(...answered.results)
      for (const entry of answered.results) {
        // Whoever shows the result prints the tags.
        if (succeeded(entry)) takeTag(entry.id, true)
        // Nobody has refused it: a slow back-end may still come to it.
        else if (!entry.code) oweTag(entry.id)
      }
    } catch (failure) {
      return { results, failure }
    }
  }
  return { results }
}
