import type { OutboundItem } from '../../api/outbound'
import { matches } from '../../common/lists/matches'

/** No dispatch takes more. */
export const mostAtOnce = 200

/** The garments that leave next, by their number in the factory order. */
export type Verified = Map<number, OutboundItem>

export type ItemFilter = 'all' | 'scanned' | 'pending'

export function visibleItems(
  loaded: readonly OutboundItem[],
  verified: Verified,
  filter: ItemFilter,
  search: string,
): OutboundItem[] {
  // Of a large order only the first are loaded; others come by their scan.
  const all = new Map([...loaded.map(item => [item.factory_order_item_id, item] as const), ...verified])
  return [...all.values()]
    .filter(({ factory_order_item_id: id }) => filter === 'all' || verified.has(id) === (filter === 'scanned'))
    .filter(({ item_code, factory_item_code, service_name, factory_order_no }) =>
      matches(search, [item_code, factory_item_code, service_name, factory_order_no].join(' ')),
    )
}

/** In percent; 100 only when nothing is left behind. */
export function progressOf(verified: number, total: number): number {
  if (total <= 0) return 0
  return verified >= total ? 100 : Math.min(99, Math.round((verified / total) * 100))
}
