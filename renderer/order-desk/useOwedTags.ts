import type { LaundryOrder } from '../api/orders'
import { remind } from '../common/remind'
import { awaitsTag, printTag } from './deeds'
import { onOrdersRead } from './onOrdersRead'
import type { OrderDesk } from './useOrderDesk'

/** A garment whose placement got no answer gets its tag when an order that was read again shows it ready. */
export function useOwedTags(desk: OrderDesk): void {
  async function print(orders: readonly LaundryOrder[]): Promise<void> {
    for (const { items, store_id } of orders) {
      for (const { id, item_status, item_code } of items) {
        if (item_status !== 'READY' || !awaitsTag(id)) continue
        const failure = await printTag(id, store_id)
        if (failure) remind(`衣物 ${item_code || `#${id}`} 已存放，但标签自动打印失败：${failure}`)
      }
    }
  }
  onOrdersRead(desk, print)
}
