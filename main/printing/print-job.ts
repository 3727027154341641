import type { PrintDocument, PrintTemplateCode } from '../../bridge/desktop-api'
import { isTemplateCode } from '../../bridge/print-templates'
import { isObject } from '../is-object'

/** A document that has all its objects and lists, even if they are empty. Its texts and numbers aren't checked. */
export type PrintableDocument = PrintDocument & Required<Pick<PrintDocument, 'store' | 'items' | 'item' | 'rack'>>

export interface PrintableJob {
  templateCode: PrintTemplateCode
  documents: PrintableDocument[]
}

const maxDocuments = 100
const maxCharacters = 512 * 1024

export function normalizeJob(job: unknown): PrintableJob {
  if (!isObject(job)) throw new Error('打印任务无效')
  const templateCode = String(job.templateCode)
  if (!isTemplateCode(templateCode)) throw new Error('不支持的打印模板')
  const { documents } = job
  if (!Array.isArray(documents) || documents.length < 1 || documents.length > maxDocuments) {
    throw new Error('打印文档数量无效')
  }
  if (JSON.stringify(documents).length > maxCharacters) throw new Error('打印任务过大')
  return { templateCode, documents: documents.map(printable) }
}

function printable(value: unknown): PrintableDocument {
  const document = fields(value)
  const item = fields(document.item)
  return {
    ...document,
    store: fields(document.store),
    items: list(document.items).map(fields),
    item: { ...item, care: list(item.care), defects: list(item.defects) },
    rack: fields(document.rack),
  }
}

const fields = (value: unknown) => (isObject(value) ? value : {})

const list = (value: unknown) => (Array.isArray(value) ? value : [])
