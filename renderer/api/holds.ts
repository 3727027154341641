import { del, get, getPage, post, put, type PageResult } from '../core/client'
import type { AttributeType } from './catalogue'
import type { LaundryOrder, OrderCreatePayload, OrderItemPayload } from './orders'

export type HoldBucket = '' | 'today' | 'pending' | 'expired'

/** A basket put aside: it can be taken up again until it expires. */
export interface OrderHold {
  id: number
  hold_no: string
  store_id: number
  /** 0: a walk-in guest. */
  member_id: number
  customer_name: string
  customer_mobile: string
  estimated_amount: string
  item_count: number
  item_summary: string
  remark: string
  create_time: number
  expires_at: number
  /** ACTIVE while it can be taken up again. */
  status: string
  bucket: string
  /** Only in the answer for a single hold. */
  draft?: HoldDraft | null
}

export interface HoldDraft {
  remark: string
  items: HoldDraftItem[]
}

/** A garment of a hold. A hold doesn't reserve a member's cards, so they aren't stored with it. */
export interface HoldDraftItem extends Omit<OrderItemPayload, 'entitlement_id' | 'entitlement_redemption_key'> {
  service_name: string
  attribute_ids: Partial<Record<AttributeType, readonly number[]>>
}

export interface HoldSavePayload {
  store_id: number
  member_id: number
  customer_name: string
  customer_mobile: string
  estimated_amount: string
  draft: HoldDraft
}

export interface HoldQuery {
  page: number
  limit: number
  bucket: HoldBucket
  customer_name: string
  customer_mobile: string
  hold_no: string
  /** 0: every store. */
  store_id: number
  start_time: number
  end_time: number
}

export interface HoldPage extends PageResult<OrderHold> {
  counts: Partial<Record<HoldBucket, number>>
}

export const getHoldPage = (query: HoldQuery) => getPage<OrderHold, HoldPage>('laundry/order/hold', query)

export const getHold = (id: number) => get<OrderHold>(`laundry/order/hold/${id}`)

export const saveHold = (hold: HoldSavePayload, id = 0) =>
  id ? put<OrderHold>(`laundry/order/hold/${id}`, hold) : post<OrderHold>('laundry/order/hold', hold)

export const deleteHold = (id: number) => del(`laundry/order/hold/${id}`)

/** Makes an order of a hold. Returns the same as the creation of an order. */
export const convertHold = (id: number, order: OrderCreatePayload) =>
  post<LaundryOrder>(`laundry/order/hold/${id}/convert`, order)
