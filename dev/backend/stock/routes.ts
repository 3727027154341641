import type {
  StockBalance,
  StockCategory,
  StockDocumentRequest,
  StockItemInput,
  StockStats,
  StockSummaryRow,
  StockTransfer,
  StockTransferRequest,
} from '../../../renderer/api/stock'
import type { Account } from '../accounts/accounts'
import { nextOfDay } from '../days'
import { type Call, owner, pageOf, Refusal, type Routes } from '../frame'
import { once } from '../once'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import {
  addTransfer,
  assertThere,
  confirmDocument,
  moveTransfer,
  nextId,
  placeOf,
  quantityText,
  shelves,
  thousandths,
  type BookedTransfer,
  type Category,
  type StockItem,
} from './books'
import { csvFile } from './csv'

const warehouse = 'laundry_pos_nav_warehouse'
type Query = Record<string, string>

export function stockRoutes({ admin }: Routes, state: State) {
  const books = state.stock
  const ofSite = <T extends { site_id: number }>(rows: T[], { site_id }: Account) =>
    rows.filter(row => row.site_id === site_id)
  const itemOf = (account: Account, id: number): StockItem => {
    const item = ofSite(books.items, account).find(item => item.id === id)
    if (!item) throw new Refusal('商品不存在或已删除')
    return item
  }

  admin.get('laundry/stock/category', warehouse, ({ account }): StockCategory[] =>
    treeOf(ofSite(books.categories, account)),
  )
  admin.post(
    'laundry/stock/category',
    warehouse,
    ({
      account,
      body: { name, parent_id },
    }: Call<{ name: string; parent_id: number; sort: number; status: number }>) => {
      const known = ofSite(books.categories, account)
      if (!name?.trim()) throw new Refusal('请输入分类名称')
      if (parent_id && !known.some(({ id }) => id === parent_id)) throw new Refusal('上级分类不存在')
      if (known.some(one => one.parent_id === parent_id && one.name === name)) throw new Refusal('同级分类名称已存在')
      const category: Category = { id: books.categories.length + 1, site_id: account.site_id, parent_id, name }
      books.categories.push(category)
      return { id: category.id }
    },
  )

  admin.get('laundry/stock/balance/:storeId', warehouse, ({ account, params, query }) =>
    pageOf(balances(account, Number(params.storeId), query), query),
  )
  admin.get('laundry/stock/balance/:storeId/stats', warehouse, ({ account, params, query }): StockStats => {
    const rows = balances(account, Number(params.storeId), query)
    const count = (state: string) => rows.filter(row => stateOf(row) === state).length
    const category_counts: Record<string, number> = {}
    for (const { category_id } of balances(account, Number(params.storeId), { ...query, category_id: '0' })) {
      category_counts[category_id] = (category_counts[category_id] ?? 0) + 1
    }
    return {
      total: rows.length,
      normal: count('normal'),
      warning: count('warning'),
      low: count('low'),
      inactive: count('inactive'),
      category_counts,
    }
  })
  admin.get(
    'laundry/stock/balance/:storeId/export',
    ['laundry_stock_balance_export', owner],
    ({ account, params, query }): File =>
      csvFile([
        ['商品编码', '商品名称', '规格', '单位', '库存数量', '预警值', '参考成本'],
        ...balances(account, Number(params.storeId), query).map(row => [
          row.item_code,
          row.name,
          row.spec ?? '',
          row.unit,
          row.qty,
          row.warning_qty,
          row.reference_cost ?? '',
        ]),
      ]),
  )
  admin.put(
    'laundry/stock/balance/:storeId/:itemId/warning',
    ['laundry_stock_warning_edit', owner],
    ({ account, params, body }: Call<{ warning_qty: string }>) => {
      const store = storeOf(state, account, Number(params.storeId))
      const item = itemOf(account, Number(params.itemId))
      books.warnings.set(placeOf(store.id, item.id), quantityText(thousandths(body.warning_qty)))
    },
  )
  admin.get('laundry/stock/ledger/:storeId', warehouse, ({ account, params, query }) => {
    const store = storeOf(state, account, Number(params.storeId))
    const item = itemOf(account, Number(query.item_id))
    let balance = 0
    const entries = books.movements
      .filter(({ store_id, item_id }) => store_id === store.id && item_id === item.id)
      .map(({ type, change, document_id, create_time }) => {
        const before = balance
        balance += change
        return {
          create_time,
          movement_type: type,
          change_qty: (change > 0 ? '+' : '') + quantityText(change),
          before_qty: quantityText(before),
          after_qty: quantityText(balance),
          document_id,
        }
      })
    return pageOf(entries.reverse(), query)
  })

  admin.post('laundry/stock/item', warehouse, ({ account, body }: Call<StockItemInput>) => {
    const item = { ...checked(account, body, 0), id: (books.items.at(-1)?.id ?? 0) + 1, site_id: account.site_id }
    books.items.push(item)
    return { id: item.id }
  })
  admin.put('laundry/stock/item/:id', warehouse, ({ account, id, body }: Call<StockItemInput>) => {
    Object.assign(itemOf(account, id), checked(account, body, id))
  })
  admin.del('laundry/stock/item/:id', warehouse, ({ account, id }) => {
    itemOf(account, id)
    const lines = [...books.documents, ...books.transfers].flatMap(({ asked }): { item_id: number }[] => asked.items)
    if (lines.some(({ item_id }) => item_id === id)) throw new Refusal('该商品已有库存记录，不能删除')
    books.items = books.items.filter(item => item.id !== id)
  })

  admin.post('laundry/stock/document', warehouse, ({ account, body }: Call<StockDocumentRequest>) =>
    once(state, body.idempotency_key, body, () => {
      const store = storeOf(state, account, body.store_id)
      assertInUse(account, body.items)
      for (const { quantity, counted_qty } of body.items) {
        if (body.type === 'ADJUST') thousandths(counted_qty)
        else thousandths(quantity, true)
      }
      if (body.type === 'OUT') assertThere(books, store.id, body.items)
      const id = nextId(books)
      books.documents.push({ id, asked: body, isConfirmed: false })
      return { id, doc_no: nextOfDay(state, 'KC', Date.now() / 1000) }
    }),
  )
  admin.post('laundry/stock/document/:id/confirm', warehouse, ({ account, id }) => {
    const document = books.documents.find(document => document.id === id)
    if (!document) throw new Refusal('库存单据不存在')
    storeOf(state, account, document.asked.store_id)
    confirmDocument(books, document)
  })

  admin.get('laundry/stock/transfer/stores', warehouse, ({ account }) =>
    ofSite(state.stores, account)
      .filter(({ status }) => status === 1)
      .map(({ id, store_name }) => ({ id, store_name })),
  )
  admin.get('laundry/stock/transfer', 'laundry_stock_transfer_list', ({ account, query }) => {
    const { id } = storeOf(state, account, Number(query.store_id))
    const rows = books.transfers.filter(({ asked }) => [asked.source_store_id, asked.target_store_id].includes(id))
    return pageOf(rows.toReversed().map(shownTransfer), query)
  })
  admin.post('laundry/stock/transfer', 'laundry_stock_transfer_create', (call: Call<StockTransferRequest>) => {
    const { account, body } = call
    const transfer = once(state, body.idempotency_key, body, () => {
      const source = storeOf(state, account, body.source_store_id)
      const target = ofSite(state.stores, account).find(({ id, status }) => id === body.target_store_id && status === 1)
      if (!target || target.id === source.id) throw new Refusal('请选择其他营业门店接收')
      if (!body.items.length || body.items.length > 100) throw new Refusal('每张调拨单支持 1 至 100 种物资')
      if (new Set(body.items.map(({ item_id }) => item_id)).size < body.items.length) throw new Refusal('物资不能重复')
      assertInUse(account, body.items)
      assertThere(books, source.id, body.items)
      return addTransfer(books, { doc_no: nextOfDay(state, 'DB', Date.now() / 1000), asked: body })
    })
    return shownTransfer(transfer)
  })
  const moveTo =
    (to: 'SENT' | 'RECEIVED' | 'CANCELLED') =>
    ({ account, id }: Call) => {
      const transfer = books.transfers.find(transfer => transfer.id === id)
      if (!transfer) throw new Refusal('调拨单不存在')
      const { source_store_id, target_store_id } = transfer.asked
      storeOf(state, account, to === 'RECEIVED' ? target_store_id : source_store_id)
      moveTransfer(books, transfer, to)
    }
  const maySend = ['laundry_stock_transfer_send', 'laundry_stock_transfer_create']
  admin.post('laundry/stock/transfer/:id/send', maySend, moveTo('SENT'))
  admin.post('laundry/stock/transfer/:id/receive', 'laundry_stock_transfer_receive', moveTo('RECEIVED'))
  admin.post('laundry/stock/transfer/:id/cancel', 'laundry_stock_transfer_cancel', moveTo('CANCELLED'))

  const summaryKeys = ['laundry_stock_summary_list', owner]
  admin.get('laundry/stock/summary', summaryKeys, ({ account, query }) => pageOf(summary(account, query), query))
  admin.get('laundry/stock/summary/export', summaryKeys, ({ account, query }): File =>
    csvFile([
      ['编码', '物资', '各店可用', '门店合计', '在途'],
      ...summary(account, query).map(row => [
        row.item_code,
        row.name,
        row.stores.map(({ store_name, qty }) => `${store_name} ${qty}`).join('；'),
        `${row.qty} ${row.unit}`,
        `${row.in_transit_qty} ${row.unit}`,
      ]),
    ]),
  )

  /** The stock of one store, with the list's filters. */
  function balances(account: Account, storeId: number, { category_id, keyword = '', stock_status }: Query) {
    const store = storeOf(state, account, storeId)
    const wanted = Number(category_id) && branch(ofSite(books.categories, account), Number(category_id))
    return shelf(account, store.id).filter(
      row =>
        (!wanted || wanted.includes(row.category_id)) &&
        [row.name, row.item_code, row.barcode ?? ''].some(text => text.toLowerCase().includes(keyword.toLowerCase())) &&
        isInState(row, stock_status),
    )
  }

  function shelf(account: Account, storeId: number): StockBalance[] {
    const quantities = shelves(books)
    const changed = new Map(
      books.movements.filter(({ store_id }) => store_id === storeId).map(one => [one.item_id, one.create_time]),
    )
    return ofSite(books.items, account).map(item => ({
      ...item,
      qty: quantityText(quantities.get(placeOf(storeId, item.id)) ?? 0),
      warning_qty: books.warnings.get(placeOf(storeId, item.id)) ?? item.default_warning_qty,
      stock_update_time: changed.get(item.id) ?? 0,
    }))
  }

  function summary(account: Account, { keyword = '', store_id, stock_status }: Query): StockSummaryRow[] {
    const stores = ofSite(state.stores, account).filter(({ id, status }) =>
      Number(store_id) ? id === Number(store_id) : status === 1,
    )
    const quantities = shelves(books)
    const chosen = Number(store_id) ? shelf(account, Number(store_id)) : null
    return ofSite(books.items, account)
      .filter(({ name, item_code }) => `${name}\n${item_code}`.toLowerCase().includes(keyword.toLowerCase()))
      .filter(
        ({ id }) =>
          !chosen ||
          isInState(
            chosen.find(row => row.id === id),
            stock_status,
          ),
      )
      .map(({ id, item_code, name, unit }) => {
        const counts = stores.map(store => quantities.get(placeOf(store.id, id)) ?? 0)
        const underway = books.transfers.filter(({ status }) => status === 'SENT').flatMap(({ asked }) => asked.items)
        const moving = underway.filter(({ item_id }) => item_id === id).map(({ quantity }) => thousandths(quantity))
        const add = (all: number[]) => quantityText(all.reduce((sum, one) => sum + one, 0))
        return {
          item_code,
          name,
          unit,
          stores: stores.map((store, at) => ({
            store_id: store.id,
            store_name: store.store_name,
            qty: quantityText(counts[at] ?? 0),
          })),
          qty: add(counts),
          in_transit_qty: add(moving),
        }
      })
  }

  function checked(account: Account, input: StockItemInput, id: number): StockItemInput {
    const { category_id, item_code, name, unit, default_warning_qty, reference_cost } = input
    if (!item_code?.trim() || !name?.trim() || !unit?.trim()) throw new Refusal('请填写完整商品信息')
    if (!ofSite(books.categories, account).some(category => category.id === category_id)) {
      throw new Refusal('商品分类不存在')
    }
    thousandths(default_warning_qty)
    if (reference_cost !== null && !/^\d{1,9}(\.\d{1,2})?$/.test(reference_cost)) throw new Refusal('参考成本无效')
    if (ofSite(books.items, account).some(item => item.item_code === item_code && item.id !== id)) {
      throw new Refusal('商品编码已存在')
    }
    return input
  }

  function assertInUse(account: Account, lines: { item_id: number }[]): void {
    const idle = lines.map(({ item_id }) => itemOf(account, item_id)).find(({ status }) => status !== 1)
    if (idle) throw new Refusal(`${idle.name}已停用`)
  }
}

const shownTransfer = ({ id, doc_no, asked, status, items }: BookedTransfer): StockTransfer => ({
  id,
  doc_no,
  source_store_id: asked.source_store_id,
  target_store_id: asked.target_store_id,
  status,
  items,
})

const treeOf = (categories: Category[], parent = 0): StockCategory[] =>
  categories
    .filter(({ parent_id }) => parent_id === parent)
    .map(({ id, name }) => ({ id, name, children: treeOf(categories, id) }))

const branch = (categories: Category[], id: number): number[] => [
  id,
  ...categories.filter(({ parent_id }) => parent_id === id).flatMap(child => branch(categories, child.id)),
]

function stateOf({ status, qty, warning_qty }: StockBalance): string {
  if (status !== 1) return 'inactive'
  if (Number(qty) <= 0) return 'low'
  return Number(warning_qty) > 0 && Number(qty) <= Number(warning_qty) ? 'warning' : 'normal'
}

function isInState(row: StockBalance | undefined, wanted = ''): boolean {
  if (!wanted) return true
  const state = row && stateOf(row)
  return wanted === 'attention' ? state === 'warning' || state === 'low' : state === wanted
}
