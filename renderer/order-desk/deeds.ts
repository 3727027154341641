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
import { keptList } from '../common/reminders/keptList'
import { errorText } from '../common/values/errorText'
import { remind } from '../common/reminders/remind'
import { isRefusal } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'
import { awaitPrint } from '../printing/awaitPrint'
import { autoPrintGarmentTag, skipReasons } from '../printing/autoPrint'
import { tagOf } from '../printing/owedPapers'
import { countResults, succeeded } from './batchResult'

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

/** Garments of which nobody knows yet whether they are ready. Their tags are printed as soon as they are known to be. */
const unanswered = new Set<number>()
/** Garments whose placement got no answer, also when their tags have been printed since. */
const inDoubt = new Set<number>()

function doubt(itemId: number): void {
  if (!inDoubt.has(itemId)) unanswered.add(itemId)
  inDoubt.add(itemId)
}

/** Its tag is printed with this answer. A try that is still on its way may find the garment ready, but prints no other. */
function tagged(itemId: number): void {
  unanswered.delete(itemId)
  if (onTheirWay.value.includes(itemId)) inDoubt.add(itemId)
}

/** Garments whose placement is on its way. If the program ends meanwhile, none of them gets an answer. */
const onTheirWay = keptList<number>('garments-on-their-way')
onTheirWay.value.forEach(doubt)
onTheirWay.value = []

async function place<Answer>(itemIds: readonly number[], send: () => Promise<Answer>): Promise<Answer> {
  onTheirWay.value = [...onTheirWay.value, ...itemIds]
  try {
    return await send()
  } finally {
    // Once each: one that was placed anew meanwhile is still on its way.
    const left = [...onTheirWay.value]
    for (const id of itemIds) left.splice(left.indexOf(id), 1)
    onTheirWay.value = left
  }
}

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
  const act = inDoubt.has(item_id) ? byTheBooks : actOrFind
  try {
    const { storage_mode, item_changed } = await act(
      () => place([item_id], () => markOrderItemReady(item_id, placement)),
      async () => {
        const item = await readGarment(garment)
        if (item?.item_status !== 'READY') return undefined
        doubt(item_id)
        return { storage_mode: item.conveyor_slot_code ? 'CONVEYOR' : '', item_changed: false }
      },
    )
    inDoubt.delete(item_id)
    const isNew = Number(item_changed) > 0
    if (isNew) tagged(item_id)
    return { storage_mode, isNew, needsTag: isNew || takeOwedTag(item_id) }
  } catch (error) {
    if (!isRefusal(error)) doubt(item_id)
    throw error
  }
}

/**
 * Asked of a garment that is known to be ready: its tag is still to be printed. It says so only once, and not while the
 * garment is placed anew: then the tag comes with the answer.
 */
export const takeOwedTag = (itemId: number): boolean => !onTheirWay.value.includes(itemId) && unanswered.delete(itemId)

/** All garments of an order, in portions. What was done before a portion failed is done; then `failure` says why. */
export async function rackAll(order: LaundryOrderDetail, itemIds: readonly number[]) {
  const results: BatchEntry[] = []
  for (let start = 0; start < itemIds.length; start += 100) {
    const portion = itemIds.slice(start, start + 100)
    try {
      const answered = await place(portion, () => rackGarments(portion, [order.id]))
      results.push(...answered.results)
      for (const entry of answered.results) {
        if (succeeded(entry)) tagged(entry.id)
        // Nobody has refused it: a slow back-end may still come to it.
        else if (!entry.code) doubt(entry.id)
      }
    } catch (failure) {
      if (!isRefusal(failure)) portion.forEach(doubt)
      return { results, failure }
    }
  }
  return { results }
}

export const printerIsGone = '系统未检测到已配置打印机，自动打印已跳过'

/** Prints the garment's tag, where the store's printer is set to do so. Answers with what went wrong. */
export async function printTag(itemId: number, storeId: number): Promise<string> {
  try {
    const { attempted, success, message } = await autoPrintGarmentTag(itemId, useAuthStore().siteId, storeId)
    if (message === skipReasons.notInstalled) return printerIsGone
    return attempted && !success ? message || '打印失败' : ''
  } catch (error) {
    return errorText(error, '打印失败')
  }
}

/** For a garment that has its place. What is wrong with its tag is said. */
export async function tagStored({ id, item_code }: Pick<LaundryOrderItem, 'id' | 'item_code'>, storeId: number) {
  const name = `衣物 ${item_code || `#${id}`}`
  const printed = printTag(id, storeId).then(failure => failure && `${name} 已存放，但标签自动打印失败：${failure}`)
  const complaint = await awaitPrint(printed, name, tagOf(id))
  if (complaint) remind(complaint, 'warning', tagOf(id))
}
