import { get, getPage, post } from '../core/client'

/** A garment that waits to leave the factory, or has left it. Times are Unix seconds. */
export interface OutboundItem {
  factory_order_id: number
  factory_order_no: string
  factory_order_item_id: number
  item_code: string
  /** The factory's own code for the garment; `item_code` is the one that is shown. */
  factory_item_code: string
  /** What the label's QR code says. */
  qr_code: string
  service_name: string
  wash_method_name: string
  service_level_name: string
  source_store_name: string
  source_store_code: string
  production_completed_at: number
  factory_out_time: number
  customer_mobile: string
  status_name: string
}

/** Missing fields aren't sent. */
export interface OutboundQuery {
  /** pending: waits to go out; out: has gone. */
  mode: 'pending' | 'out'
  factory_id: number
  page: number
  limit: number
  keyword?: string
  factory_order_id?: number
  qr_code?: string
  customer_mobile?: string
  source_store_id?: number
  /** When it went out. */
  start_time?: number
  end_time?: number
}

export interface OutboundOptions {
  source_stores?: { id: number; store_name: string }[]
}

export const getFactoryOutboundItems = (query: OutboundQuery) =>
  getPage<OutboundItem>('laundry/factory/outbound', query)
export const getFactoryOutboundOptions = (factoryId: number) =>
  get<OutboundOptions>('laundry/factory/outbound/options', { factory_id: factoryId })

/** Sends garments back to their store, with a sheet for the way: all of them, or none. */
export const confirmFactoryOutbound = (orderId: number, qrCodes: readonly string[]) =>
  post(`laundry/factory/order/${orderId}/out`, { qr_codes: qrCodes, remark: '工厂出厂工作台扫码核验' })
