import { get, post } from '../core/client'
import type { ProcessMode } from './catalogue'
import type { BatchResult, FactoryItemStatus, OrderItemStatus, OrderStatus, RackStatus } from './orders'

/** What the back-end knows about the garment with a scanned wash label. */
export interface GarmentScanResult {
  /** The text that was sent. */
  qr_code: string
  item_id: number
  item_code: string
  service_name: string
  item_status: OrderItemStatus
  process_mode: ProcessMode
  factory_status: FactoryItemStatus | '' | null
  rack_status: RackStatus
  /** Where it hangs. */
  conveyor_id: number | null
  conveyor_slot_id: number | null
  order_id: number
  order_no: string
  order_status: OrderStatus
  store_id: number
  ready_options: ReadyOptions
}

/** Where a garment may be put once it is clean. */
export interface ReadyOptions {
  /** The lines that take it; none: it goes to the plain pickup area. */
  conveyors: ReadyConveyor[]
  /** The plain pickup area is allowed although there are lines, with a reason. */
  manual_override_allowed: boolean | number
}

export interface ReadyConveyor {
  id: number
  conveyor_name: string
  free_slots: number | string
}

/** Slot 0: the line's first free one. The last form is for a garment that no line takes. */
export type ReadyPlacement =
  { conveyor_id: number; slot_id: number } | { manual_override: 1; remark: string } | { remark: string }

export interface ReadyResult {
  /** CONVEYOR: it got a slot; anything else: the plain pickup area. */
  storage_mode: string
  /** False when it was ready before: its tag is printed only once. */
  item_changed: boolean | number
}

/** The code as it was scanned; only the back-end reads it. */
export async function resolveGarmentQr(qrCode: string): Promise<GarmentScanResult> {
  const garment = await post<GarmentScanResult>('laundry/order/scan/resolve', { qr_code: qrCode })
  return { ...garment, ready_options: wholeOptions(garment.ready_options) }
}

export const getOrderItemReadyOptions = async (itemId: number) =>
  wholeOptions((await get<{ ready_options: ReadyOptions }>(`laundry/order/item/${itemId}`)).ready_options)

/** The list may be missing when no line takes the garment. The lines' ids may come as texts. */
const wholeOptions = (options: ReadyOptions): ReadyOptions => ({
  ...options,
  conveyors: (options?.conveyors ?? []).map(line => ({ ...line, id: Number(line.id) })),
})

export const markOrderItemReady = (itemId: number, placement?: ReadyPlacement) =>
  post<ReadyResult>(`laundry/order/item/${itemId}/ready`, placement ?? {})

/** At most 100 at once. */
export const batchMarkOrderItemsReady = (itemIds: readonly number[]) =>
  post<BatchResult>('laundry/order/batch/ready', { item_ids: itemIds })
