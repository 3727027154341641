import { get, type PageResult } from '../core/client'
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
  /** HTML; only in the detail, like `preview_content`, which takes its place while it is empty. */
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
  get<PageResult<KnowledgeDocument>>('laundry/knowledge/catalog', filters)
export const getKnowledgeDetail = (id: number, storeId: number) =>
  get<KnowledgeDocument>(`laundry/knowledge/access/${id}`, { store_id: storeId })
