import { get, getPage, post } from '../core/client'
import type { FactoryOrderLog, FactoryOrderStatus } from './factory'
import type { GarmentImage } from './photos'
import { withLists } from './whole'

// What a store sends to partner factories, as the store sees it. Amounts are yuan, times are Unix seconds.

export interface FactorySendOptions {
  /** Of every store that the user may work in. */
  partners: FactorySendPartner[]
}

export interface FactorySendPartner {
  /** The id of the partnership. */
  id: number
  factory_name: string
  client_store_id: number
}

/** A garment that waits in the store. */
export interface FactorySendItem {
  /** The id of the garment, as in its order. */
  id: number
  order_no: string
  item_code: string
  service_name: string
  variant_name: string
  wash_method_name: string
  service_level_name: string
  factory_partner_id: number
  factory_name: string
  store_id: number
  /** What the factory would get for it now. */
  settlement_price: string
  can_create: boolean | number
  /** Why it can't go. */
  block_reason: string
}

/** Garments of one store that go to one factory together; a draft until they are handed over. */
export interface FactoryOrder {
  id: number
  factory_order_no: string
  status: FactoryOrderStatus
  status_name: string
  factory_name: string
  item_count: number
  /** Locked when the order was made. */
  settlement_amount: string
  create_time: number
  /** 0 for a draft. */
  send_time: number
  source_orders: FactorySourceOrder[]
  /** These lists come with the detail only. */
  logs?: FactoryOrderLog[]
  handovers?: { handover_no: string }[]
}

/** The garments of one customer's order that are in a factory order. */
export interface FactorySourceOrder {
  order_id: number
  order_no: string
  /** Empty for a guest. */
  customer_name: string
  customer_mobile: string
  items: FactoryOrderItem[]
}

export interface FactoryOrderItem {
  factory_order_item_id: number
  item_code: string
  service_name: string
  source_variant_name: string
  wash_method_name: string
  service_level_name: string
  color: string
  material: string
  status_name: string
  settlement_price: string
  images: GarmentImage[]
}

interface Page {
  page: number
  limit: number
}

export interface FactoryWaitQuery extends Page {
  store_id: number
  partner_id?: number
  keyword?: string
}

export interface SourceFactoryOrderQuery extends Page {
  source_store_id: number
  /** Missing: in whatever state. */
  status?: 'DRAFT'
}

const wholeOrder = (order: FactoryOrder): FactoryOrder => ({
  ...withLists(order, 'logs', 'handovers'),
  source_orders: (order.source_orders ?? []).map(source => ({
    ...source,
    items: (source.items ?? []).map(item => withLists(item, 'images')),
  })),
})

export const getFactorySendOptions = async () =>
  withLists(await get<FactorySendOptions>('laundry/factory/order/options'), 'partners')
export const getFactoryWaitSendItems = (query: FactoryWaitQuery) =>
  getPage<FactorySendItem>('laundry/factory/order/wait-send', query)
export const getSourceFactoryOrders = (query: SourceFactoryOrderQuery) =>
  getPage<FactoryOrder>('laundry/factory/order', { ...query, side: 'source' }, wholeOrder)
export const getSourceFactoryOrder = async (id: number) =>
  wholeOrder(await get<FactoryOrder>(`laundry/factory/order/${id}`))

/** Locks the garments' prices. */
export const createSourceFactoryOrder = (partnerId: number, itemIds: readonly number[]) =>
  post<FactoryOrder>('laundry/factory/order', { partner_id: partnerId, item_ids: itemIds })
/** Records that the garments were handed over. */
export const sendSourceFactoryOrder = (id: number) => post(`laundry/factory/order/${id}/send`, {})
