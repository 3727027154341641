import { Refusal } from '../frame'
import type { Garment } from '../orders/orders'
import type { State } from '../state'
import type { Catalogue } from './catalogue'

// Checks for all changes of the catalogue.

/** An id above all others in the site's catalogue. */
export function nextId({ services, ...lists }: Catalogue): number {
  let last = 0
  const see = ({ id }: { id: number }) => void (last = Math.max(last, id))
  lists.categories.forEach(category => [category, ...category.children].forEach(see))
  ;[lists.washMethods, lists.serviceLevels, lists.extras, lists.attributes].forEach(rows => rows.forEach(see))
  services.forEach(service => {
    see(service)
    service.variants.forEach(variant => [variant, ...variant.prices].forEach(see))
  })
  return last + 1
}

/** The trimmed name. It must differ from its siblings', so a creation that is sent twice makes no double. */
export function freeName(name: string | undefined, siblings: readonly string[]): string {
  const kept = name?.trim()
  if (!kept) throw new Refusal('请输入名称')
  if (kept.length > 100) throw new Refusal('名称不能超过 100 个字')
  if (siblings.includes(kept)) throw new Refusal(`“${kept}”已存在，请使用其他名称`)
  return kept
}

export function found<Row extends { id: number }>(rows: readonly Row[], id: number, what: string): Row {
  const row = rows.find(one => one.id === id)
  if (!row) throw new Refusal(`${what}不存在或已删除`, 404)
  return row
}

/** Whether any order of the site has a garment that matches. */
export function isOrdered({ orders, stores }: State, siteId: number, isSuch: (garment: Garment) => boolean): boolean {
  const ofSite = new Set(stores.filter(({ site_id }) => site_id === siteId).map(({ id }) => id))
  return orders.some(({ store_id, items }) => ofSite.has(store_id) && items.some(isSuch))
}
