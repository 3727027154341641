// Writes that change orders. If an answer is lost, the orders are read to find out whether the change was made.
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
import { placing, takeTag } from './garmentTags'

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

/** Reads only a few orders at a time, so that other requests needn't wait behind a hundred. */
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

/** Marks up to 100 garments as ready. If no answer comes, their orders are read. */
export const rackGarments = (itemIds: readonly number[], orderIds: readonly number[]): Promise<BatchResult> =>
  actOrFind(
    () => batchMarkOrderItemsReady(itemIds),
    async () => {
      const items = (await readOrders(orderIds)).flatMap(order => order.items)
      return batchOf(itemIds, id => items.some(item => item.id === id && item.item_status === 'READY'))
    },
  )

/** The scanned garment, as its order has it now. */
export const readGarment = async ({ item_id, order_id }: GarmentScanResult): Promise<LaundryOrderItem | undefined> =>
  (await getOrderDetail(order_id)).items.find(({ id }) => id === item_id)

/**
 * Marks one garment as ready, in the place where it will be collected. `isNew` is false if a colleague has done it,
 * perhaps in another place. `needsTag` tells whether its tag is to be printed now.
 */
export async function rackGarment(garment: GarmentScanResult, placement: ReadyPlacement) {
  const { item_id } = garment
  // Its tag is owed already if an earlier try got no answer.
  const isInDoubt = takeTag(item_id)
  // After a try without an answer, a refusal may only mean that the earlier one was carried out: then it looks, too.
  const act = isInDoubt ? byTheBooks : actOrFind
  const { storage_mode, item_changed } = await placing([item_id], () =>
    act(
      () => markOrderItemReady(item_id, placement),
      async () => {
        const item = await readGarment(garment)
        if (item?.item_status !== 'READY') return undefined
        return { storage_mode: item.conveyor_slot_code ? 'CONVEYOR' : '', item_changed: true }
      },
    ),
  )
  const isNew = isInDoubt || Number(item_changed) > 0
  return { storage_mode, isNew, needsTag: takeTag(item_id) && isNew }
}

/**
 * Marks an order's garments as ready, a hundred at a time. With a `failure`, `results` has those answered before. The
 * caller prints the tags of the `untagged` ones.
 */
export async function rackAll(order: LaundryOrderDetail, itemIds: readonly number[]) {
  const results: BatchEntry[] = []
  const untagged: number[] = []
  for (let start = 0; start < itemIds.length; start += 100) {
    const portion = itemIds.slice(start, start + 100)
    try {
      const answered = await placing(portion, () => rackGarments(portion, [order.id]))
      results.push(...answered.results)
      for (const entry of answered.results) {
        // Without a reason it wasn't refused: a slow back-end may still put it in its place, so its tag stays owed.
        const isKnown = succeeded(entry) || entry.code
        if (isKnown && takeTag(entry.id) && succeeded(entry)) untagged.push(entry.id)
      }
    } catch (failure) {
      return { results, untagged, failure }
    }
  }
  return { results, untagged }
}
