import type { OutboundItem } from '../../api/outbound'
import { matches } from '../../common/lists/matches'

/** The back-end takes at most this many garments in one dispatch. */
export const mostAtOnce = 200

/** The garments that were scanned and leave next, by their `factory_order_item_id`. */
export type Verified = Map<number, OutboundItem>

export type ItemFilter = 'all' | 'scanned' | 'pending'

export function visibleItems(
  loaded: readonly OutboundItem[],
  verified: Verified,
  filter: ItemFilter,
  search: string,
): OutboundItem[] {
  // Of a large order only the first 200 garments are loaded; those scanned beyond them are added here.
  const all = new Map([...loaded.map(item => [item.factory_order_item_id, item] as const), ...verified])
  return [...all.values()]
    .filter(({ factory_order_item_id: id }) => filter === 'all' || verified.has(id) === (filter === 'scanned'))
    .filter(({ item_code, factory_item_code, service_name, factory_order_no }) =>
      matches(search, [item_code, factory_item_code, service_name, factory_order_no].join(' ')),
    )
}

/** In percent; 100 only when every garment is verified. */
export function progressOf(verified: number, total: number): number {
  if (total <= 0) return 0
  return verified >= total ? 100 : Math.min(99, Math.round((verified / total) * 100))
}
