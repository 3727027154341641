import type {
  StockDocumentRequest,
  StockItemInput,
  StockMovementType,
  StockTransfer,
  StockTransferRequest,
  StockTransferStatus,
} from '../../../renderer/api/stock'
import { Refusal } from '../frame'

// Quantities are texts with up to three decimals. Calculations use whole thousandths.

export interface StockItem extends StockItemInput {
  id: number
  site_id: number
}

export interface Category {
  id: number
  site_id: number
  parent_id: number
  name: string
}

/** A change of stock; the current stock is the sum of these. */
export interface Movement {
  store_id: number
  item_id: number
  type: StockMovementType
  change: number
  document_id: number
  create_time: number
}

export interface BookedDocument {
  id: number
  asked: Pick<StockDocumentRequest, 'store_id' | 'type' | 'items'>
  isConfirmed: boolean
}

export interface BookedTransfer {
  id: number
  doc_no: string
  asked: Pick<StockTransferRequest, 'source_store_id' | 'target_store_id' | 'items'>
  /** The goods with the names that they had on that day. */
  items: StockTransfer['items']
  status: StockTransferStatus
}

declare module '../state' {
  interface State {
    stock: StockBooks
  }
}

export interface StockBooks {
  categories: Category[]
  items: StockItem[]
  /** Warning levels by store and item, where they differ from the item's own. */
  warnings: Map<string, string>
  /** The oldest first. */
  movements: Movement[]
  documents: BookedDocument[]
  transfers: BookedTransfer[]
}

export const emptyBooks = (): StockBooks => ({
  categories: [],
  items: [],
  warnings: new Map(),
  movements: [],
  documents: [],
  transfers: [],
})

export const quantityText = (thousandths: number) => String(thousandths / 1000)

export function thousandths(text: unknown, positive = false): number {
  const parts = /^(0|[1-9]\d{0,8})(?:\.(\d{1,3}))?$/.exec(String(text))
  const count = parts ? Number(parts[1]) * 1000 + Number((parts[2] ?? '').padEnd(3, '0')) : NaN
  if (!(positive ? count > 0 : count >= 0)) throw new Refusal('请输入有效数量，最多三位小数')
  return count
}

/** The stock of every item in every store. */
export function shelves({ movements }: StockBooks): Map<string, number> {
  const sums = new Map<string, number>()
  for (const { store_id, item_id, change } of movements) {
    const key = placeOf(store_id, item_id)
    sums.set(key, (sums.get(key) ?? 0) + change)
  }
  return sums
}

export const placeOf = (storeId: number, itemId: number) => `${storeId}:${itemId}`

export function onShelf(books: StockBooks, storeId: number, itemId: number): number {
  return books.movements
    .filter(({ store_id, item_id }) => store_id === storeId && item_id === itemId)
    .reduce((sum, { change }) => sum + change, 0)
}

/** Documents and transfers share one series of ids, by which the ledger names them. */
export const nextId = ({ documents, transfers }: StockBooks) => documents.length + transfers.length + 1

/** Refuses to take out more than there is in stock. */
export function assertThere(books: StockBooks, storeId: number, lines: { item_id: number; quantity?: string }[]): void {
  for (const { item_id, quantity } of lines) {
    const there = onShelf(books, storeId, item_id)
    if (thousandths(quantity, true) <= there) continue
    const item = books.items.find(({ id }) => id === item_id)
    throw new Refusal(`${item?.name ?? '商品'}库存不足，当前库存 ${quantityText(there)} ${item?.unit ?? ''}`)
  }
}

export function confirmDocument(books: StockBooks, document: BookedDocument): void {
  if (document.isConfirmed) return
  const create_time = Math.floor(Date.now() / 1000)
  const { store_id, type, items } = document.asked
  if (type === 'OUT') assertThere(books, store_id, items)
  for (const { item_id, quantity, counted_qty } of items) {
    const change =
      type === 'ADJUST'
        ? thousandths(counted_qty) - onShelf(books, store_id, item_id)
        : thousandths(quantity, true) * (type === 'IN' ? 1 : -1)
    move(books, { store_id, item_id, type, change, document_id: document.id, create_time })
  }
  document.isConfirmed = true
}

export function addTransfer(books: StockBooks, transfer: Pick<BookedTransfer, 'doc_no' | 'asked'>): BookedTransfer {
  const id = nextId(books)
  const items = transfer.asked.items.map(({ item_id, quantity }, at) => {
    const { name = '', unit = '' } = books.items.find(item => item.id === item_id) ?? {}
    return { id: id * 100 + at, item_name_snapshot: name, quantity, unit_snapshot: unit }
  })
  const booked: BookedTransfer = { ...transfer, id, items, status: 'DRAFT' }
  books.transfers.push(booked)
  return booked
}

const follows = { SENT: 'DRAFT', RECEIVED: 'SENT', CANCELLED: 'DRAFT' } as const

/** Repeating a finished step succeeds, but changes nothing. */
export function moveTransfer(
  books: StockBooks,
  transfer: BookedTransfer,
  to: keyof typeof follows,
  now = Date.now() / 1000,
): void {
  const { source_store_id, target_store_id, items } = transfer.asked
  if (transfer.status === to || (to === 'SENT' && transfer.status === 'RECEIVED')) return
  if (transfer.status !== follows[to]) throw new Refusal('调拨单状态已变化，请刷新后重试', 409)
  if (to === 'SENT') assertThere(books, source_store_id, items)
  if (to !== 'CANCELLED') {
    const [store_id, type, sign] =
      to === 'SENT' ? ([source_store_id, 'TRANSFER_OUT', -1] as const) : ([target_store_id, 'TRANSFER_IN', 1] as const)
    for (const { item_id, quantity } of items) {
      const change = thousandths(quantity, true) * sign
      move(books, { store_id, item_id, type, change, document_id: transfer.id, create_time: Math.floor(now) })
    }
  }
  transfer.status = to
}

const move = (books: StockBooks, movement: Movement) => void books.movements.push(movement)
