import type { GarmentScanResult, ReadyOptions, ReadyPlacement, ReadyResult } from '../../../renderer/api/garments'
import type { BatchEntry, BatchResult } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { hang, isFree, linesFor, places } from '../conveyors/conveyors'
import { type Call, Refusal, type Routes } from '../frame'
import { notify } from '../serviceAccount/sms'
import type { State } from '../state'
import { addEvent, type Garment, garmentOf, garmentWithCode, type Order } from './orders'

const mayReady = 'laundry_order_item_ready'

export function readyingRoutes({ admin }: Routes, state: State) {
  admin.post(
    'laundry/order/scan/resolve',
    'laundry_order_garment_qr_resolve',
    ({ account, body }: Call<{ qr_code: string }>): GarmentScanResult => {
      const { order, garment } = scannedGarment(state, account, body.qr_code)
      const place = places(state).get(garment.id)
      return {
        qr_code: body.qr_code,
        item_id: garment.id,
        item_code: garment.item_code,
        service_name: garment.service_name,
        item_status: garment.item_status,
        process_mode: garment.process_mode,
        factory_status: garment.factory_status,
        rack_status: garment.rack_status,
        conveyor_id: place?.conveyor.id ?? null,
        conveyor_slot_id: place?.slot.id ?? null,
        order_id: order.id,
        order_no: order.order_no,
        order_status: order.order_status,
        store_id: order.store_id,
        ready_options: readyOptions(state, order, garment),
      }
    },
  )
  // Also needed when a garment is moved to another line.
  admin.get(
    'laundry/order/item/:id',
    [mayReady, 'laundry_conveyor_locate'],
    ({ account, id }): { ready_options: ReadyOptions } => {
      const { order, garment } = garmentOf(state, account, id)
      return { ready_options: readyOptions(state, order, garment) }
    },
  )
  admin.post('laundry/order/item/:id/ready', mayReady, ({ account, id, body }: Call<ReadyPlacement | object>) => {
    const { order, garment } = garmentOf(state, account, id)
    return readyAndNotify(state, order, garment, body)
  })
  admin.post(
    'laundry/order/batch/ready',
    'laundry_order_batch_ready',
    ({ account, body }: Call<{ item_ids: readonly number[] }>) => {
      if (body.item_ids.length > 100) throw new Refusal('每次最多处理 100 件衣物')
      return each(body.item_ids, id => {
        const { order, garment } = garmentOf(state, account, id)
        readyAndNotify(state, order, garment, {})
      })
    },
  )
}

/** Carries out the action for each id, and reports why it failed for some. */
export function each(ids: readonly number[], act: (id: number) => void): BatchResult {
  const results = ids.map((id): BatchEntry => {
    try {
      act(id)
      return { id, success: true, code: '' }
    } catch (error) {
      if (error instanceof Refusal) return { id, success: false, code: error.reason }
      throw error
    }
  })
  const success_count = results.filter(({ success }) => success).length
  return { success_count, failed_count: results.length - success_count, results }
}

/** The garment with the scanned label, if the account works in its store. */
export const scannedGarment = (state: State, account: Account, code: string) =>
  garmentOf(state, account, garmentWithCode(state, code.trim().toUpperCase()).garment.id)

const readyOptions = (state: State, order: Order, garment: Garment): ReadyOptions => ({
  conveyors: linesFor(state, order.store_id, garment.category_id).map(({ id, conveyor_name, status, slots }) => ({
    id,
    conveyor_name,
    free_slots: status === 1 ? slots.filter(isFree).length : 0,
  })),
  manual_override_allowed: true,
})

/** What the client sends, whichever form of `ReadyPlacement` it is. */
type Placement = Partial<{ conveyor_id: number; slot_id: number; manual_override: number; remark: string }>

/** Makes a garment ready. With the last garment of an order the customer is notified. */
function readyAndNotify(state: State, order: Order, garment: Garment, placement: Placement): ReadyResult {
  const result = markReady(state, order, garment, placement)
  if (order.order_status === 'READY') notify(state, order, 'pickup')
  return result
}

/** Makes a clean garment ready, and puts it on a line or into the pickup area. */
export function markReady(
  state: State,
  order: Order,
  garment: Garment,
  placement: Placement,
  now = Date.now() / 1000,
): ReadyResult {
  if (garment.item_status === 'READY') {
    return { storage_mode: places(state).has(garment.id) ? 'CONVEYOR' : 'PICKUP_AREA', item_changed: false }
  }
  if (garment.item_status !== 'PROCESSING') {
    throw new Refusal('衣物状态已变化', 409, 'LAUNDRY_ORDER_ITEM_STATUS_INVALID')
  }
  if (garment.process_mode === 'FACTORY' && garment.factory_status !== 'STORE_RECEIVED') {
    throw new Refusal('该工厂代洗衣物尚未完成回店签收，不能上挂', 409, 'LAUNDRY_OPERATION_NOT_ALLOWED')
  }
  const lines = linesFor(state, order.store_id, garment.category_id)
  const line = lines.find(({ id }) => id === placement.conveyor_id)
  if (line) hang(state, line, placement.slot_id ?? 0, garment, { now })
  else if (placement.conveyor_id) throw new Refusal('该输送线不适用于这件衣物，请重新选择')
  else if (lines.length && !(placement.manual_override === 1 && placement.remark?.trim())) {
    throw new Refusal('须分配输送线挂位，请扫码上挂')
  }

  garment.item_status = 'READY'
  garment.rack_status = 'RACKED'
  if (garment.factory_status) garment.factory_status = 'READY'
  if (order.order_status !== 'ABNORMAL') {
    const waits = order.items.some(({ item_status }) => item_status !== 'READY' && item_status !== 'CANCELLED')
    order.order_status = waits ? 'PARTIAL_READY' : 'READY'
  }
  addEvent(order, {
    order_item_id: garment.id,
    service_name: garment.service_name,
    action: 'RACK_COMPLETE',
    to_status: 'READY',
    summary: line ? '衣物已上挂' : '衣物已放入普通待取区',
    remark: placement.remark ?? '',
    create_time: Math.floor(now),
  })
  return { storage_mode: line ? 'CONVEYOR' : 'PICKUP_AREA', item_changed: true }
}
