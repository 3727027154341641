import type {
  ConveyorInventoryResult,
  ConveyorInventoryScan,
  ConveyorLocation,
  ConveyorLog,
} from '../../../renderer/api/conveyors'
import type { PageResult } from '../../../renderer/core/client'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import type { Garment, Order } from '../orders/orders'
import { scannedGarment } from '../orders/readying'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { conveyorOf, slotPlace } from './conveyorRoutes'
import { hang, linesFor, places, release, slotCode, writeLog } from './conveyors'

/** Hanging garments up, finding them and taking them down, with the log of that. */
export function hangingRoutes({ admin }: Routes, state: State) {
  admin.post('laundry/conveyor/locate', 'laundry_conveyor_locate', ({ account, body }: Call<{ qr_code: string }>) => {
    const found = scannedGarment(state, account, body.qr_code)
    const place = places(state).get(found.garment.id)
    if (place) writeLog(state, place, { action: 'LOCATE', item_code: found.garment.item_code })
    return location(found)
  })
  admin.post(
    'laundry/conveyor/rack',
    'laundry_conveyor_rack',
    ({ account, body }: Call<{ qr_code: string; conveyor_id: number; slot_id: number }>) => {
      const found = scannedGarment(state, account, body.qr_code)
      if (found.garment.item_status !== 'READY') throw new Refusal('衣物尚未标记为待取，不能分配挂位')
      if (places(state).has(found.garment.id)) throw new Refusal('衣物已有挂位，请使用移位')
      hang(state, lineFor(found, body.conveyor_id), body.slot_id, found.garment)
      return location(found)
    },
  )
  admin.post(
    'laundry/conveyor/move',
    'laundry_conveyor_move',
    ({ account, body }: Call<{ qr_code: string; target_slot_id: number; remark: string }>) => {
      const found = scannedGarment(state, account, body.qr_code)
      const from = places(state).get(found.garment.id)
      if (!from) throw new Refusal('衣物当前没有挂位')
      const { conveyor, slot } = slotPlace(state, account, body.target_slot_id)
      hang(state, lineFor(found, conveyor.id), slot.id, found.garment, { action: 'MOVE', remark: body.remark })
      from.slot.order_item_id = null
      return location(found)
    },
  )
  admin.post(
    'laundry/conveyor/release',
    'laundry_conveyor_release',
    ({ account, body }: Call<{ qr_code: string; remark: string }>) => {
      const found = scannedGarment(state, account, body.qr_code)
      const place = places(state).get(found.garment.id)
      if (!place) throw new Refusal('衣物当前没有挂位')
      if (!body.remark?.trim()) throw new Refusal('请填写释放原因')
      release(state, place, found.garment, { action: 'RELEASE', remark: body.remark })
      return location(found)
    },
  )

  admin.post(
    'laundry/conveyor/inventory',
    'laundry_conveyor_inventory',
    ({ account, body }: Call<{ conveyor_id: number; scans: readonly ConveyorInventoryScan[]; remark: string }>) => {
      const conveyor = conveyorOf(state, account, body.conveyor_id)
      const codes = new Map(state.orders.flatMap(({ items }) => items.map(({ id, item_code }) => [id, item_code])))
      const expected = new Map(
        conveyor.slots
          .filter(({ order_item_id }) => order_item_id)
          .map(slot => [slotCode({ conveyor, slot }), codes.get(slot.order_item_id ?? 0) ?? '']),
      )
      const result = compare(expected, body.scans)
      const isRight = result.difference_count === 0
      writeLog(
        state,
        { conveyor },
        { action: 'INVENTORY', remark: body.remark, result: isRight ? 'NORMAL' : 'DIFFERENCE' },
      )
      return result
    },
  )
  admin.get('laundry/conveyor/logs', 'laundry_conveyor_logs', ({ account, query }): PageResult<ConveyorLog> => {
    const { id } = storeOf(state, account, Number(query.store_id))
    const names = new Map(
      state.conveyors.filter(({ store_id }) => store_id === id).map(({ id, conveyor_name }) => [id, conveyor_name]),
    )
    const { keyword = '', action } = query
    const found = state.conveyorLogs
      .filter(log => names.has(log.conveyor_id))
      .filter(log => !action || log.action === action)
      .filter(log => [log.item_code, log.slot_code, log.remark].some(text => text.includes(keyword)))
      .reverse()
      .sort((one, other) => other.create_time - one.create_time)
    const page = pageOf(found, query)
    return { ...page, data: page.data.map(log => ({ ...log, conveyor_name: names.get(log.conveyor_id) ?? '' })) }
  })

  function lineFor({ order, garment }: Found, id: number) {
    const line = linesFor(state, order.store_id, garment.category_id).find(line => line.id === id)
    if (!line) throw new Refusal('该输送线不适用于这件衣物，请重新选择')
    return line
  }

  function location({ order, garment }: Found): ConveyorLocation {
    const place = places(state).get(garment.id)
    return {
      located: Boolean(place),
      item: {
        id: garment.id,
        store_id: order.store_id,
        service_name: garment.service_name,
        item_code: garment.item_code,
        item_status: garment.item_status,
        rack_status: garment.rack_status,
        process_mode: garment.process_mode,
        factory_status: garment.factory_status,
      },
      conveyor: place && { conveyor_name: place.conveyor.conveyor_name },
      slot: place && { slot_code: slotCode(place) },
    }
  }
}

interface Found {
  order: Order
  garment: Garment
}

/** Compares the garments that should hang in each slot with those that were scanned there. */
function compare(expected: Map<string, string>, scans: readonly ConveyorInventoryScan[]): ConveyorInventoryResult {
  const found = scans.map(({ slot_code, qr_code }) => ({
    slot_code,
    actual_item_code: qr_code.split(':').at(-1) ?? '',
    expected_item_code: expected.get(slot_code) ?? '',
  }))
  const scanned = new Set(scans.map(({ slot_code }) => slot_code))
  const missing = [...expected]
    .filter(([slot_code]) => !scanned.has(slot_code))
    .map(([slot_code, expected_item_code]) => ({ slot_code, expected_item_code }))
  const unexpected = found
    .filter(({ expected_item_code }) => !expected_item_code)
    .map(({ slot_code, actual_item_code }) => ({ slot_code, actual_item_code }))
  const mismatch = found.filter(
    ({ expected_item_code, actual_item_code }) => expected_item_code && expected_item_code !== actual_item_code,
  )
  return {
    expected_count: expected.size,
    scanned_count: scans.length,
    normal_count: scans.length - unexpected.length - mismatch.length,
    difference_count: missing.length + unexpected.length + mismatch.length,
    missing,
    unexpected,
    mismatch,
  }
}
