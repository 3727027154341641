import type { FactorySendItem } from '../../api/factorySend'
import { sumAmounts } from '../../common/values/money'

/** What goes into one factory order: garments of one store for one factory, in the order in which they were added. */
export type SendSelection = readonly FactorySendItem[]

const most = 200

/** The selection with the garment, or an error that says why it can't join. */
export function addFactorySendItem(selected: SendSelection, item: FactorySendItem): SendSelection {
  if (selected.some(({ id }) => id === item.id)) return selected
  if (!item.can_create) throw new Error(item.block_reason || '该衣物当前不能送厂')
  if (selected.length >= most) throw new Error(`单张送厂单最多选择 ${most} 件衣物`)
  const [first = item] = selected
  if (first.factory_partner_id !== item.factory_partner_id || first.store_id !== item.store_id) {
    throw new Error('同一张送厂单只能选择同一门店、同一合作工厂的衣物')
  }
  return [...selected, item]
}

/** Adds all garments of the page that can be sent, or none if one can't join. If all are selected, it removes them. */
export function toggleFactorySendPage(selected: SendSelection, page: readonly FactorySendItem[]): SendSelection {
  const selectable = page.filter(({ can_create }) => can_create)
  if (!selectable.length) return selected
  const ids = new Set(selected.map(({ id }) => id))
  if (selectable.some(({ id }) => !ids.has(id))) return selectable.reduce(addFactorySendItem, selected)
  return without(selected, selectable)
}

export function without(selected: SendSelection, items: readonly { item_code: string }[]): SendSelection {
  const codes = new Set(items.map(({ item_code }) => item_code))
  return selected.filter(({ item_code }) => !codes.has(item_code))
}

/** Replaces garments by what was read of them since: a price may have changed. */
export function renewed(selected: SendSelection, rows: readonly FactorySendItem[]): SendSelection {
  const newest = new Map(rows.map(row => [row.id, row]))
  return selected.map(item => newest.get(item.id) ?? item)
}

/** What the factory will charge for these garments. Throws when a price isn't an amount. */
export function settlementTotal(items: readonly Pick<FactorySendItem, 'settlement_price'>[]): string {
  const prices = items.map(({ settlement_price }) => settlement_price)
  if (!prices.every(price => /^\d+(\.\d{1,2})?$/.test(price))) throw new Error('结算价无效，请刷新后重试')
  return sumAmounts(prices)
}
