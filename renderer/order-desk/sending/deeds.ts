import {
  createSourceFactoryOrder,
  type FactoryOrder,
  getSourceFactoryOrder,
  getSourceFactoryOrders,
  sendSourceFactoryOrder,
} from '../../api/factorySend'
import { byTheBooks, repeatableWrite } from '../../common/deeds/actOrFind'
import type { SendSelection } from './selection'

/**
 * Makes the function that creates the factory order of a bag. If no answer comes, the newest drafts are searched for
 * these very garments, which no other order can hold. That also happens when a later try is refused, since the first
 * one may have created the order.
 */
export function bagMaker() {
  const write = repeatableWrite()
  return (garments: SendSelection): Promise<FactoryOrder> => {
    const [first] = garments
    return write(
      () =>
        createSourceFactoryOrder(
          first?.factory_partner_id ?? 0,
          garments.map(({ id }) => id),
        ),
      async () => {
        const query = { page: 1, limit: 20, source_store_id: first?.store_id ?? 0, status: 'DRAFT' } as const
        const codes = new Set(garments.map(({ item_code }) => item_code))
        return (await getSourceFactoryOrders(query)).data.find(({ item_count, source_orders }) => {
          const items = source_orders.flatMap(order => order.items)
          return Number(item_count) === codes.size && items.every(({ item_code }) => codes.has(item_code))
        })
      },
    )
  }
}

/** After any failure, even a refusal, an order counts as sent if it is neither a draft nor cancelled. */
export const sendBag = (id: number): Promise<unknown> =>
  byTheBooks<unknown>(
    () => sendSourceFactoryOrder(id),
    async () => {
      const { status } = await getSourceFactoryOrder(id)
      return (status !== 'DRAFT' && status !== 'CANCELLED') || undefined
    },
  )
