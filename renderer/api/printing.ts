import type { PrintDocument, PrintTemplateCode } from '../../bridge/desktop-api'
import { get, getPage, post } from '../core/client'

/** What one print puts on paper. */
export interface PrintDataEnvelope {
  template_code: PrintTemplateCode
  order_id: number
  documents: PrintDocument[]
}

/** How one document's print ended, for the store's print log. */
export interface PrintLogReport {
  order_id: number
  /** 0 for a document of the whole order. */
  order_item_id: number
  template_code: PrintTemplateCode
  device_name: string
  copies: number
  status: 'SUCCESS' | 'FAILED'
  error_message: string
}

export interface PrintLogRecord {
  id: number
  /** Unix seconds. */
  create_time: number
  order_no: string
  /** Empty for a document of the whole order. */
  item_code: string
  template_code: PrintTemplateCode
  device_name: string
  copies: number
  status: 'SUCCESS' | 'FAILED'
}

/** Empty text: all. */
export interface PrintLogQuery {
  page: number
  limit: number
  store_id: number
  template_code: PrintTemplateCode | ''
  status: PrintLogRecord['status'] | ''
}

export const getOrderPrintData = (orderId: number, template: PrintTemplateCode) =>
  get<PrintDataEnvelope>(`laundry/order/${orderId}/print-data`, { template_code: template })
export const getItemPrintData = (itemId: number, template: PrintTemplateCode) =>
  get<PrintDataEnvelope>(`laundry/order/item/${itemId}/print-data`, { template_code: template })

export const addPrintLog = (report: PrintLogReport) => post('laundry/print/log', report)
export const getPrintLogPage = (query: PrintLogQuery) => getPage<PrintLogRecord>('laundry/print/log', query)
export const getReprintData = (logId: number) => get<PrintDataEnvelope>(`laundry/print/log/${logId}/reprint-data`)
