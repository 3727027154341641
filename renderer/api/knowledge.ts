import { download, get, getPage, post } from '../core/client'
import type { SiteKind } from './stores'

/** `site_id` 0: the platform's own. */
export interface KnowledgeCategory {
  id: number
  parent_id: number
  site_id: number
  name: string
}

export interface KnowledgeOptions {
  stores: { id: number; store_name: string }[]
  categories: KnowledgeCategory[]
  /** From code to label, in display order. */
  document_types: Record<string, string>
  access_types: Record<string, string>
}

export interface KnowledgeDocument {
  id: number
  title: string
  category_name: string
  document_type: string
  /** Unix seconds; 0: not published. */
  publish_time: number
  summary: string
  cover: string
  version: string
  access_type: 'FREE' | 'PAID'
  price: string
  purchase_state: 'AVAILABLE' | 'PENDING' | 'OWNED'
  /** The unpaid order while `purchase_state` is PENDING. */
  pending_order_id: number
  can_preview: boolean
  has_access: boolean
  can_download: boolean
  is_recommend: number
  /** 0: the platform's own. */
  site_id: number
  /** The kinds of site that the document is meant for, as a list or as its JSON text. */
  applicable_editions: SiteKind[] | string
  author?: string
  publisher?: string
  /** HTML that only comes with the detail. `preview_content` is shown while `content` is empty. */
  content?: string
  preview_content?: string
}

export interface KnowledgeFilters {
  page: number
  limit: number
  store_id: number
  keyword?: string
  category_id?: number
  document_type?: string
  /** 1: without the operation manual. */
  exclude_manual?: 1
}

export const getKnowledgeOptions = () => get<KnowledgeOptions>('laundry/knowledge/catalog/options')
export const getKnowledgeCatalog = (filters: KnowledgeFilters) =>
  getPage<KnowledgeDocument>('laundry/knowledge/catalog', filters)
export const getKnowledgeDetail = (id: number, storeId: number) =>
  get<KnowledgeDocument>(`laundry/knowledge/access/${id}`, { store_id: storeId })

export interface KnowledgeAttachment {
  id: number
  name: string
  /** In bytes. */
  file_size: number
  attachment_type: 'MAIN' | 'COVER' | string
  /** It can be shown online. */
  previewable: boolean
  downloadable: boolean
}

export const getKnowledgeAttachments = (id: number, storeId: number) =>
  get<KnowledgeAttachment[] | null>(`laundry/knowledge/access/${id}/attachment`, { store_id: storeId })
export const downloadKnowledgeAttachment = (id: number, attachmentId: number, storeId: number) =>
  download(`laundry/knowledge/access/${id}/attachment/${attachmentId}/download`, { store_id: storeId })
export const previewKnowledgeAttachment = (id: number, attachmentId: number, storeId: number) =>
  download(`laundry/knowledge/access/${id}/attachment/${attachmentId}/preview`, { store_id: storeId })

/** The purchase of the right to download. */
export interface KnowledgeOrder {
  id: number
  order_no: string
  order_status: 'PENDING' | 'PAID' | 'CLOSED' | 'REFUNDED'
  payable_amount: string
  site_id: number
  buyer_user_id: number
  /** Until when the payment code can be paid. */
  payment_expire_at?: number
}

export interface KnowledgePaymentOption {
  key: string
  name: string
}

export type KnowledgePayReply = string | { code_url?: string; qr_code?: string; url?: string }

interface Purchase {
  document_ids: number[]
  purchase_store_id: number
}

const purchase = (document_ids: number[], storeId: number): Purchase => ({ document_ids, purchase_store_id: storeId })

export const quoteKnowledgeOrder = (documentIds: number[], storeId: number) =>
  post<{ payable_amount: string }>('laundry/knowledge/order/quote', purchase(documentIds, storeId))
export const createKnowledgeOrder = (documentIds: number[], storeId: number) =>
  post<KnowledgeOrder>('laundry/knowledge/order', purchase(documentIds, storeId))
export const getKnowledgeOrder = (id: number) => get<KnowledgeOrder>(`laundry/knowledge/order/${id}`)
export const getKnowledgePaymentOptions = () =>
  get<KnowledgePaymentOption[] | null>('laundry/knowledge/order/payment-options')
export const payKnowledgeOrder = (id: number, payType: string) =>
  post<KnowledgePayReply>(`laundry/knowledge/order/${id}/pay`, { pay_type: payType })
export const closeKnowledgeOrder = (id: number) => post<unknown>(`laundry/knowledge/order/${id}/close`)
