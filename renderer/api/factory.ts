import { get, getPage, post, put } from '../core/client'
import type {
  GarmentImage,
  PhotoUploadAuthorization,
  PhotoUploadAuthorizeRequest,
  PhotoUploadConfirmRequest,
} from './photos'
import { withLists, withTexts } from './whole'

/** A factory that the signed-in user may work in. */
export interface AccessibleFactory {
  id: number
  factory_name: string
  /** 1 or missing: enabled. */
  status?: number
  is_default?: number
}

export interface FactoryInfo {
  id: number
  factory_code: string
  factory_name: string
  contact_name: string
  contact_mobile: string
  address: string
  remark: string
  status: number
}

/** A factory's code never changes. */
export type FactoryUpdate = Omit<FactoryInfo, 'id' | 'factory_code'>

export type FactoryOrderStatus =
  'DRAFT' | 'SENT' | 'RECEIVED' | 'PROCESSING' | 'OUT' | 'STORE_RECEIVED' | 'COMPLETED' | 'CANCELLED'

/**
 * The garments that one store sends to one partner factory together, as the factory sees them; the store's view is in
 * `factorySend.ts`. Times are Unix seconds, 0: not yet.
 */
export interface FactoryOrder {
  id: number
  factory_order_no: string
  partner_code: string
  source_store_name: string
  factory_name: string
  status: FactoryOrderStatus
  status_name: string
  item_count: number
  settlement_amount: string
  clothing_summary: string
  customer_mobiles?: string[]
  remark: string
  create_time: number
  send_time: number
  factory_receive_time: number
  factory_out_time: number
  store_receive_time: number
  /** These lists come with the detail only. */
  items?: FactoryOrderItem[]
  handovers?: FactoryHandover[]
  logs?: FactoryOrderLog[]
}

export interface FactoryOrderItem {
  id: number
  factory_item_code: string
  service_name: string
  /** The variant as the store sold it, and as the factory's price plan names it. */
  source_variant_name: string
  factory_variant_name: string
  wash_method_name: string
  service_level_name: string
  color: string
  material: string
  status: string
  status_name: string
  remark: string
  processing_time: number
}

export interface FactoryOrderLog {
  id: number
  action_code: string
  operator_name: string
  remark: string
  create_time: number
}

/** The sheet that goes with the garments between a store and a factory. */
export interface FactoryHandover {
  id: number
  handover_no: string
  /** SEND_TO_FACTORY: the store's sending; anything else: the way back. */
  handover_type: string
  handover_type_name: string
  /** DIFF: counted with differences and still open; RECEIVED, CLOSED, CANCELLED: done; else: not yet counted. */
  status: string
  status_name: string
  planned_count: number
  actual_count: number
  diff_count: number
  can_receive: boolean
  sent_at: number
  remark: string
  items?: FactoryHandoverItem[]
}

/** MISSING, EXTRA and REJECTED are the sheet's differences. */
export type HandoverScanStatus = 'PLANNED' | 'SCANNED' | 'MISSING' | 'EXTRA' | 'REJECTED'

export interface FactoryHandoverItem {
  id: number
  /** 0 for a garment that the order doesn't know. */
  factory_order_item_id: number
  item_code: string
  service_name: string
  wash_method_name: string
  service_level_name: string
  scan_status: HandoverScanStatus
  scan_status_name: string
  scan_time: number
  remark: string
}

export interface FactoryOrderOptions {
  source_stores?: { id: number; store_name: string }[]
  order_statuses?: Partial<Record<FactoryOrderStatus, string>>
}

/** Missing fields aren't sent. Times are Unix seconds. */
export interface FactoryOrderQuery {
  page: number
  limit: number
  factory_id?: number
  status?: FactoryOrderStatus
  source_store_id?: number
  keyword?: string
  customer_mobile?: string
  created_from?: number
  created_to?: number
  received_from?: number
  received_to?: number
}

const list = <T>(rows: T[] | null) => (Array.isArray(rows) ? rows : [])

export const getAccessibleFactories = async () => list(await get<AccessibleFactory[] | null>('laundry/factory/access'))
export const getFactoryDetail = (id: number) => get<FactoryInfo>(`laundry/factory/${id}`)
export const updateFactoryDetail = (id: number, info: FactoryUpdate) => put(`laundry/factory/${id}`, info)

const wholeHandover = (sheet: FactoryHandover): FactoryHandover => ({
  ...sheet,
  items: (sheet.items ?? []).map(item => withTexts(item, 'item_code', 'service_name')),
})
const wholeOrder = (order: FactoryOrder): FactoryOrder => ({
  ...withLists(order, 'items', 'logs'),
  handovers: (order.handovers ?? []).map(wholeHandover),
})

const orderPage = (query: object) => getPage<FactoryOrder>('laundry/factory/order', query, wholeOrder)

export const getFactoryOrders = (query: FactoryOrderQuery) => orderPage({ ...query, side: 'factory' })
export const getFactoryInboundOrders = (factoryId: number, query: FactoryOrderQuery) =>
  orderPage({ ...query, side: 'factory', status: 'SENT', factory_id: factoryId })
export const getFactoryInboundHistory = (factoryId: number, query: FactoryOrderQuery) =>
  orderPage({ ...query, side: 'factory', received_only: 1, factory_id: factoryId })
export const getFactoryOrderOptions = (factoryId?: number) =>
  get<FactoryOrderOptions>('laundry/factory/order/options', { factory_id: factoryId || undefined })
export const getFactoryOrderDetail = async (id: number) =>
  wholeOrder(await get<FactoryOrder>(`laundry/factory/order/${id}`))

export const getFactoryHandoverDetail = async (id: number) =>
  wholeHandover(await get<FactoryHandover>(`laundry/factory/handover/${id}`))
export const scanFactoryHandover = async (id: number, qrCode: string) =>
  wholeHandover(await post<FactoryHandover>(`laundry/factory/handover/${id}/scan`, { qr_code: qrCode, remark: '' }))
export const completeFactoryHandover = async (id: number) =>
  wholeHandover(await post<FactoryHandover>(`laundry/factory/handover/${id}/complete`, { remark: '' }))

export const getFactoryOrderItemImages = async (itemId: number) =>
  list(await get<GarmentImage[] | null>(`laundry/factory/order/item/${itemId}/image`))
export const authorizeFactoryOrderPhotoUpload = (itemId: number, photo: PhotoUploadAuthorizeRequest) =>
  post<PhotoUploadAuthorization>(`laundry/factory/order/item/${itemId}/image/upload-authorize`, photo)
export const confirmFactoryOrderPhotoUpload = (itemId: number, photo: PhotoUploadConfirmRequest) =>
  post<GarmentImage>(`laundry/factory/order/item/${itemId}/image`, photo)
