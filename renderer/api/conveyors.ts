import { ApiError, del, get, getPage, post, put, type PageResult } from '../core/client'
import type { ProcessMode } from './catalogue'
import type { FactoryItemStatus, OrderItemStatus, RackStatus } from './orders'
import { numbers, withLists } from './whole'

// The lines on which clean garments hang. Slot codes go to the back-end as `storedSlotCode` writes them and are
// shown as `displaySlotCode` does. Numbers may come as texts; they are numbers from here on.

/** 0 switched off, 1 in order, 2 offline, 3 faulty. Only a line in order takes new garments. */
export type ConveyorStatus = 0 | 1 | 2 | 3
/** 0 free, 1 occupied, 2 locked, 3 faulty. */
export type ConveyorSlotStatus = 0 | 1 | 2 | 3

export interface Conveyor extends ConveyorFacts {
  id: number
  /** Names of `category_ids`. */
  category_names: string[]
  /** Missing when the back-end didn't count. */
  slot_stats?: SlotStats
}

/** What the user may set of a line. */
export interface ConveyorFacts {
  store_id: number
  conveyor_code: string
  conveyor_name: string
  total_slots: number
  device_sn: string
  device_ip: string
  device_port: number
  /** A key of the options' `protocols`. */
  protocol_type: string
  status: ConveyorStatus
  remark: string
  /** Garments of these services may hang here; null: not yet set, so every garment may. */
  category_ids: number[] | null
}

export interface SlotStats {
  free: number
  occupied: number
  /** Bound to a garment, by the back-end's books. */
  bound: number
  locked: number
  fault: number
}

export interface ConveyorSlot {
  id: number
  store_id: number
  conveyor_id: number
  slot_no: number
  slot_code: string
  status: ConveyorSlotStatus
  status_name: string
  /** The garment on it. */
  order_item_id: number | null
  service_name: string
  item_code: string
  order_no: string
}

export interface ConveyorOptions {
  /** Of every store that the user may work in. */
  conveyors: Pick<Conveyor, 'id' | 'store_id' | 'status' | 'conveyor_name'>[]
  stores: { id: number; store_name?: string }[]
  /** A category whose parent isn't listed is a root. */
  categories: { id: number; parent_id: number; category_name: string }[]
  protocols?: Record<string, string>
}

/** Where a garment hangs: the answer to looking for it, hanging it up, moving it and taking it down. */
export interface ConveyorLocation {
  located: boolean | number
  item: {
    id: number
    store_id: number
    service_name: string
    item_code: string
    item_status: OrderItemStatus
    rack_status: RackStatus
    process_mode: ProcessMode
    factory_status: FactoryItemStatus | '' | null
  }
  conveyor?: { conveyor_name: string } | null
  slot?: { slot_code: string } | null
}

export type ConveyorLogAction =
  'RACK' | 'LOCATE' | 'MOVE' | 'RELEASE' | 'UNRACK' | 'LOCK' | 'UNLOCK' | 'FAULT' | 'RECOVER' | 'INVENTORY' | 'ERROR'

export interface ConveyorLog {
  create_time: number
  action: ConveyorLogAction
  conveyor_name: string
  slot_code: string
  item_code: string
  remark: string
  /** SUCCESS and NORMAL are good, DIFFERENCE is a stock-taking that didn't agree. */
  result: string
}

/** A garment found on a slot. Empty slots aren't listed. */
export interface ConveyorInventoryScan {
  slot_code: string
  qr_code: string
}

/** How a stock-taking agrees with the books. It changes no slot. */
export interface ConveyorInventoryResult {
  expected_count: number
  scanned_count: number
  normal_count: number
  difference_count: number
  missing: { slot_code: string; expected_item_code: string }[]
  unexpected: { slot_code: string; actual_item_code: string }[]
  mismatch: { slot_code: string; expected_item_code: string; actual_item_code: string }[]
}

interface Page {
  page: number
  limit: number
}

export interface ConveyorSlotQuery extends Page {
  /** -1: all. */
  status: ConveyorSlotStatus | -1
  /** Searches slots, garments and orders. */
  keyword?: string
}

export interface ConveyorLogQuery extends Page {
  store_id: number
  /** 0: every line of the store. */
  conveyor_id: number
  keyword: string
  action: ConveyorLogAction | ''
}

export async function getConveyorOptions(): Promise<ConveyorOptions> {
  const options = await get<ConveyorOptions>('laundry/conveyor/options')
  return {
    ...options,
    conveyors: rows(options?.conveyors).map(line => ({ ...line, ...numbers(line, 'id', 'store_id', 'status') })),
    stores: rows(options.stores).map(store => ({ ...store, ...numbers(store, 'id') })),
    categories: (options.categories ?? []).map(one => ({ ...one, ...numbers(one, 'id', 'parent_id') })),
  }
}

export const getConveyors = async (query: Page & { store_id: number }) =>
  pageOf(await get<PageResult<Conveyor>>('laundry/conveyor', query), normalizeDevice)
export const getConveyor = async (id: number) => normalizeDevice(await get<Conveyor>(`laundry/conveyor/${id}`))
/** Makes the line with its slots. */
export const addConveyor = async (facts: ConveyorFacts) =>
  Number((await post<{ id: number }>('laundry/conveyor', facts)).id)
export const editConveyor = (id: number, facts: ConveyorFacts) => put(`laundry/conveyor/${id}`, facts)
export const deleteConveyor = (id: number) => del(`laundry/conveyor/${id}`)

export const getConveyorSlots = async (id: number, query: ConveyorSlotQuery) =>
  pageOf(await get<PageResult<ConveyorSlot>>(`laundry/conveyor/${id}/slots`, query), normalizeSlot)
export const setConveyorSlotStatus = (id: number, status: 0 | 2 | 3, remark: string) =>
  post(`laundry/conveyor/slot/${id}/status`, { slot_status: status, remark })

// `qrCode` is always the whole text of the garment's label, as it was scanned.
export const locateConveyorItem = async (qrCode: string) =>
  normalizeLocation(await post<ConveyorLocation>('laundry/conveyor/locate', { qr_code: qrCode }))
/** Slot 0: the line's first free one. */
export const rackConveyorItem = async (qrCode: string, conveyorId: number, slotId = 0) =>
  normalizeLocation(
    await post<ConveyorLocation>('laundry/conveyor/rack', {
      qr_code: qrCode,
      conveyor_id: conveyorId,
      slot_id: slotId,
    }),
  )
export const moveConveyorItem = async (qrCode: string, targetSlotId: number, remark: string) =>
  normalizeLocation(
    await post<ConveyorLocation>('laundry/conveyor/move', { qr_code: qrCode, target_slot_id: targetSlotId, remark }),
  )
export const releaseConveyorItem = async (qrCode: string, remark: string) =>
  normalizeLocation(await post<ConveyorLocation>('laundry/conveyor/release', { qr_code: qrCode, remark }))

export const inventoryConveyor = async (conveyorId: number, scans: readonly ConveyorInventoryScan[], remark: string) =>
  withLists(
    await post<ConveyorInventoryResult>('laundry/conveyor/inventory', { conveyor_id: conveyorId, scans, remark }),
    ...(['missing', 'unexpected', 'mismatch'] as const),
  )
export const getConveyorLogs = (query: ConveyorLogQuery) => getPage<ConveyorLog>('laundry/conveyor/logs', query)

function normalizeDevice(row: Conveyor): Conveyor {
  const { slot_stats, category_ids } = row
  return {
    ...row,
    ...numbers(row, 'id', 'store_id', 'status', 'total_slots'),
    device_port: count(row.device_port),
    category_ids: category_ids ? category_ids.map(Number) : null,
    category_names: row.category_names ?? [],
    slot_stats: slot_stats && {
      free: count(slot_stats.free),
      occupied: count(slot_stats.occupied),
      bound: count(slot_stats.bound),
      locked: count(slot_stats.locked),
      fault: count(slot_stats.fault),
    },
  }
}

const normalizeSlot = (row: ConveyorSlot): ConveyorSlot => ({
  ...row,
  ...numbers(row, 'id', 'store_id', 'conveyor_id', 'slot_no', 'status'),
  order_item_id: row.order_item_id == null ? null : Number(row.order_item_id),
})

const normalizeLocation = (answer: ConveyorLocation): ConveyorLocation => ({
  ...answer,
  item: { ...answer.item, ...numbers(answer.item, 'id', 'store_id') },
})

const count = (value: unknown) => Number(value) || 0

function rows<Row>(list: Row[] | undefined): Row[] {
  if (!Array.isArray(list)) throw new ApiError('输送线数据不完整，请稍后重试')
  return list
}

/** If lines or slots come without their rows, that is a failure. In other lists it is an empty page. */
const pageOf = <Row>(page: PageResult<Row>, normalize: (row: Row) => Row) => ({
  ...page,
  data: rows(page?.data).map(normalize),
  total: count(page.total),
})
