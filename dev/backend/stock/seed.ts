import type { StockDocumentType, StockTransferStatus } from '../../../renderer/api/stock'
import { startOfDay } from '../days'
import type { State } from '../state'
import { addTransfer, emptyBooks, moveTransfer, nextId, type StockBooks } from './books'

// category path, then: name, spec, unit, cost, warning level, delivery, use a week
const goods: Record<string, [string, string, string, string, number, number, number][]> = {
  '洗涤耗材/干洗溶剂/四氯乙烯': [
    ['四氯乙烯干洗溶剂', '25 kg/桶', '桶', '286.00', 3, 12, 2],
    ['干洗皂液', '5 L/桶', '桶', '128.00', 2, 8, 1],
  ],
  '洗涤耗材/干洗溶剂/碳氢溶剂': [['碳氢干洗溶剂', '20 L/桶', '桶', '342.50', 2, 6, 1]],
  '洗涤耗材/水洗助剂': [
    ['中性洗涤剂', '10 kg/桶', '桶', '96.00', 4, 20, 3],
    ['羊毛羊绒洗涤剂', '5 kg/桶', '桶', '118.00', 2, 8, 1],
    ['柔顺剂', '10 kg/桶', '桶', '74.00', 3, 12, 2],
    ['彩漂粉', '1 kg/袋', '袋', '18.50', 10, 40, 7],
    ['去渍剂套装', '6 瓶/套', '套', '210.00', 1, 3, 0],
  ],
  '包装物料/衣架': [
    ['防滑塑料衣架', '42 cm', '个', '0.85', 200, 1000, 180],
    ['西装宽肩衣架', '45 cm', '个', '2.60', 80, 300, 45],
    ['裤夹', '35 cm', '个', '1.90', 60, 200, 30],
  ],
  '包装物料/防尘袋': [
    ['透明防尘袋 短款', '60 × 90 cm', '个', '0.32', 300, 1500, 260],
    ['透明防尘袋 长款', '60 × 130 cm', '个', '0.45', 200, 1000, 170],
    ['无纺布西装套', '60 × 110 cm', '个', '3.20', 40, 120, 14],
  ],
  '包装物料/标签纸': [
    ['水洗唛打印纸', '58 mm × 200 m', '卷', '36.00', 5, 20, 3],
    ['小票打印纸', '80 mm × 60 m', '卷', '4.20', 20, 100, 18],
    ['挂签打印纸', '40 × 60 mm', '卷', '22.00', 4, 16, 2],
  ],
  '设备用品/熨烫': [
    ['烫台罩布', '120 × 80 cm', '块', '88.00', 1, 3, 0],
    ['蒸汽熨斗底板', '通用', '个', '65.00', 1, 4, 0],
  ],
  '设备用品/清洁': [['除毛滚筒', '16 cm', '个', '6.50', 10, 40, 6]],
}

const day = 86_400

export function seedStock(state: State): void {
  state.stock = emptyBooks()
  fillShelves(state.stock, 101, [11])
  fillShelves(state.stock, 102, [21, 22, 23])
  // Transfers were added last, but happened between the other movements.
  state.stock.movements.sort((one, other) => one.create_time - other.create_time)
}

/** Adds half a year of deliveries, consumption, counts and transfers. */
function fillShelves(books: StockBooks, siteId: number, storeIds: number[]): void {
  const now = Date.now() / 1000
  const start = startOfDay(now) - 26 * 7 * day + 9 * 3600
  const [first = 0, second = 0] = storeIds

  for (const [path, items] of Object.entries(goods)) {
    const category_id = categoryAt(books, siteId, path.split('/'))
    for (const [name, spec, unit, reference_cost, warning, delivery, weekly] of items) {
      const id = books.items.length + 1
      const code = `WZ${String(id).padStart(4, '0')}`
      const status = name === '去渍剂套装' ? 0 : 1
      const barcode = `69012345${String(id).padStart(5, '0')}`
      const texts = { name, spec, unit, item_code: code, barcode, image: '' }
      const level = { default_warning_qty: String(warning), reference_cost }
      books.items.push({ id, site_id: siteId, category_id, status, ...texts, ...level })
      for (const store of storeIds) useForHalfAYear(books, store, id, start + (id % 5) * day, delivery, weekly)
    }
  }

  if (!second) return
  const states: StockTransferStatus[] = ['RECEIVED', 'RECEIVED', 'CANCELLED', 'SENT', 'SENT', 'DRAFT']
  states.forEach((status, at) => {
    const [from, to] = at % 2 ? [second, first] : [first, second]
    const time = startOfDay(now) + 11 * 3600 - (states.length - at) * 4 * day
    const items = books.items.filter(({ site_id }) => site_id === siteId).slice(8 + at, 10 + at)
    const transfer = addTransfer(books, {
      doc_no: `DB${String(nextId(books)).padStart(8, '0')}`,
      asked: {
        source_store_id: from,
        target_store_id: to,
        items: items.map(item => ({ item_id: item.id, quantity: '5' })),
      },
    })
    if (status === 'CANCELLED') moveTransfer(books, transfer, 'CANCELLED', time)
    if (status === 'SENT' || status === 'RECEIVED') moveTransfer(books, transfer, 'SENT', time)
    if (status === 'RECEIVED') moveTransfer(books, transfer, 'RECEIVED', time + day)
  })
}

function categoryAt(books: StockBooks, site_id: number, path: string[]): number {
  let parent_id = 0
  for (const name of path) {
    let category = books.categories.find(
      one => one.site_id === site_id && one.parent_id === parent_id && one.name === name,
    )
    if (!category) books.categories.push((category = { id: books.categories.length + 1, site_id, parent_id, name }))
    parent_id = category.id
  }
  return parent_id
}

function useForHalfAYear(
  books: StockBooks,
  store: number,
  item: number,
  start: number,
  delivery: number,
  weekly: number,
): void {
  let there = 0
  const book = (type: StockDocumentType, quantity: number, time: number) => {
    const id = nextId(books)
    books.documents.push({ id, asked: { store_id: store, type, items: [{ item_id: item }] }, isConfirmed: true })
    const change = type === 'ADJUST' ? quantity - there : type === 'IN' ? quantity : -quantity
    there += change
    books.movements.push({
      store_id: store,
      item_id: item,
      type,
      change: change * 1000,
      document_id: id,
      create_time: time,
    })
  }
  for (let week = 0; week < 26; week++) {
    const time = start + week * 7 * day
    // In the last weeks some stores have forgotten to order, so their stock is low.
    if (there < weekly * 2 + 1 && (week < 22 || (store + item) % 4)) book('IN', delivery, time)
    if (weekly && there >= weekly) book('OUT', weekly, time + 6 * 3600)
    if (week === 12 && there > 1) book('ADJUST', there - 1, time + 9 * 3600)
  }
}
