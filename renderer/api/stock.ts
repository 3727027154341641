import { del, download, get, getPage, post, put } from '../core/client'

/** Consumables belong to the site; each store has its own stock of them. Quantities and money are decimal texts. */
export interface StockCategory {
  id: number
  name: string
  children?: StockCategory[]
}

export interface StockItemInput {
  category_id: number
  item_code: string
  barcode: string
  name: string
  spec: string
  unit: string
  image: string
  default_warning_qty: string
  reference_cost: string | null
  /** 1: in use. */
  status: number
}

/** An item with its balance in one store. */
export interface StockBalance extends Omit<StockItemInput, 'barcode' | 'spec'> {
  id: number
  barcode: string | null
  spec: string | null
  qty: string
  /** For this store; 0: no warning. */
  warning_qty: string
  stock_update_time: number | null
}

/** The states by which lists can be filtered. warning: little is left; low: nothing is; attention: either of them. */
export type StockStatus = 'normal' | 'warning' | 'low' | 'inactive' | 'attention'

export interface StockFilters {
  /** 0: all. */
  category_id: number
  keyword: string
  stock_status: StockStatus | ''
}

export interface StockStats {
  total: number
  normal: number
  warning: number
  low: number
  inactive: number
  category_counts: Record<string, number>
}

export type StockDocumentType = 'IN' | 'OUT' | 'ADJUST'
export type StockReasonCode = 'DAILY' | 'COUNT' | 'OTHER'

export interface StockDocumentRequest {
  store_id: number
  type: StockDocumentType
  reason_code: StockReasonCode
  remark: string
  idempotency_key: string
  /** `counted_qty` for a count, `quantity` for the others. */
  items: { item_id: number; quantity?: string; counted_qty?: string }[]
}

export interface StockDocument {
  id: number
  doc_no: string
}

export type StockMovementType = 'IN' | 'OUT' | 'ADJUST' | 'TRANSFER_OUT' | 'TRANSFER_IN'

export interface StockLedgerEntry {
  create_time: number
  movement_type: StockMovementType
  change_qty: string
  before_qty: string
  after_qty: string
  document_id: number
}

export interface StockStoreOption {
  id: number
  store_name: string
}

export type StockTransferStatus = 'DRAFT' | 'SENT' | 'RECEIVED' | 'CANCELLED'

export interface StockTransfer {
  id: number
  doc_no: string
  source_store_id: number
  target_store_id: number
  status: StockTransferStatus
  items: { id: number; item_name_snapshot: string; quantity: string; unit_snapshot: string }[]
}

export interface StockTransferRequest {
  source_store_id: number
  target_store_id: number
  reason_code: 'TRANSFER'
  remark: string
  idempotency_key: string
  items: { item_id: number; quantity: string }[]
}

export interface StockSummaryRow {
  item_code: string
  name: string
  unit: string
  stores: { store_id: number; store_name: string; qty: string }[]
  qty: string
  in_transit_qty: string
}

export const getWarehouseCategories = () => get<StockCategory[]>('laundry/stock/category')
export const createWarehouseCategory = async (name: string, parentId = 0) =>
  Number((await post<{ id: number }>('laundry/stock/category', { name, parent_id: parentId, sort: 0, status: 1 })).id)

export const getWarehouseBalances = (storeId: number, page: number, limit = 120, filters: Partial<StockFilters> = {}) =>
  getPage<StockBalance>(`laundry/stock/balance/${storeId}`, { page, limit, ...filters })
export const getWarehouseStats = (storeId: number, filters: Partial<StockFilters> = {}) =>
  get<StockStats>(`laundry/stock/balance/${storeId}/stats`, filters)
export const setWarehouseWarning = (storeId: number, itemId: number, warningQty: string) =>
  put(`laundry/stock/balance/${storeId}/${itemId}/warning`, { warning_qty: warningQty })
export const downloadWarehouseBalances = (storeId: number, filters: Partial<StockFilters> = {}) =>
  download(`laundry/stock/balance/${storeId}/export`, filters)
export const getWarehouseLedger = (storeId: number, itemId: number, page: number, limit = 20) =>
  getPage<StockLedgerEntry>(`laundry/stock/ledger/${storeId}`, { item_id: itemId, page, limit })

export const createWarehouseItem = async (payload: StockItemInput) =>
  Number((await post<{ id: number }>('laundry/stock/item', payload)).id)
export const updateWarehouseItem = (id: number, payload: StockItemInput) => put(`laundry/stock/item/${id}`, payload)
export const deleteWarehouseItem = (id: number) => del(`laundry/stock/item/${id}`)

export const createWarehouseDocument = (payload: StockDocumentRequest) =>
  post<StockDocument>('laundry/stock/document', payload)
export const confirmWarehouseDocument = (id: number) => post<unknown>(`laundry/stock/document/${id}/confirm`)

export const getWarehouseStoreOptions = () => get<StockStoreOption[]>('laundry/stock/transfer/stores')
export const getWarehouseTransfers = (storeId: number, page: number, limit = 20) =>
  getPage<StockTransfer>('laundry/stock/transfer', { store_id: storeId, page, limit })
export const createWarehouseTransfer = (payload: StockTransferRequest) =>
  post<StockTransfer>('laundry/stock/transfer', payload)
export const sendWarehouseTransfer = (id: number) => post<unknown>(`laundry/stock/transfer/${id}/send`)
export const receiveWarehouseTransfer = (id: number) => post<unknown>(`laundry/stock/transfer/${id}/receive`)
export const cancelWarehouseTransfer = (id: number) => post<unknown>(`laundry/stock/transfer/${id}/cancel`)

export const getWarehouseSummary = (
  page: number,
  limit = 20,
  keyword = '',
  storeId = 0,
  stockStatus: StockStatus | '' = '',
) =>
  getPage<StockSummaryRow>('laundry/stock/summary', {
    page,
    limit,
    keyword,
    store_id: storeId,
    stock_status: stockStatus,
  })
export const downloadWarehouseSummary = (keyword = '', storeId = 0, stockStatus: StockStatus | '' = '') =>
  download('laundry/stock/summary/export', { keyword, store_id: storeId, stock_status: stockStatus })
