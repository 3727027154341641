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
 * Without an answer, the newest drafts are looked through for these very garments: no other order can hold them. So
 * they are when the bag is confirmed again and refused, since the first attempt may have made it after all.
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

/** An order that is on its way was sent. */
export const sendBag = (id: number): Promise<unknown> =>
  byTheBooks<unknown>(
    () => sendSourceFactoryOrder(id),
    async () => {
      const { status } = await getSourceFactoryOrder(id)
      return (status !== 'DRAFT' && status !== 'CANCELLED') || undefined
    },
  )
