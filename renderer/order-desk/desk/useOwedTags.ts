import type { LaundryOrder } from '../../api/orders'
import { tagStored, takeTag } from '../garmentTags'
import { onOrdersRead } from './onOrdersRead'
import type { OrderDesk } from './useOrderDesk'

/** A garment whose placement got no answer gets its tag when an order that was read again shows it ready. */
export function useOwedTags(desk: Pick<OrderDesk, 'drawer' | 'orders'>): void {
  async function print(orders: readonly LaundryOrder[]): Promise<void> {
    for (const { items, store_id } of orders) {
      for (const item of items) {
        if (item.item_status === 'READY' && takeTag(item.id)) await tagStored(item, store_id)
      }
    }
  }
  onOrdersRead(desk, print)
}
