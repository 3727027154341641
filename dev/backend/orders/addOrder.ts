import type { OrderCreatePayload, OrderItemPayload } from '../../../renderer/api/orders'
import { catalogueOf, type Service } from '../catalogue/catalogue'
import { bagUp } from '../factoryOrders/factoryOrderSeed'
import type { State } from '../state'
import { createOrder } from './orderCreation'
import type { Order } from './orders'
import { advance, type Progress } from './progress'

interface Wanted extends Partial<Pick<OrderCreatePayload, 'member_id' | 'customer_name' | 'customer_mobile'>> {
  /** 21 by default. */
  store_id?: number
  /** The garments' services, by their names in the catalogue. */
  services: string[]
  progress: Progress
  hoursAgo?: number
}

/** For tests and seeds: adds an order that the store took in, and brings it to the given stage. */
export function addOrder(state: State, { services, progress, hoursAgo = 0, ...asked }: Wanted): Order {
  const store_id = asked.store_id ?? 21
  const owner = state.accounts.find(({ stores }) => stores[store_id] === 'OWNER')
  if (!owner) throw new Error(`no store ${store_id}`)
  const catalogue = catalogueOf(state, owner.site_id)
  const items = services.map(name => {
    const service = catalogue.services.find(({ service_name }) => service_name === name)
    const item = service && usualItem(service, store_id)
    if (!item) throw new Error(`${name} isn't sold in store ${store_id}`)
    return item
  })
  const order = createOrder(
    state,
    owner,
    {
      member_id: 0,
      customer_name: '散客',
      customer_mobile: '',
      order_source: 'POS',
      fulfillment_type: 'STORE',
      remark: '',
      member_coupon_id: 0,
      ...asked,
      store_id,
      items,
    },
    Date.now() / 1000 - hoursAgo * 3600,
  )
  advance(state, owner, order, progress)
  bagUp(state, [order])
  return order
}

/** A service with its default price; undefined if the store doesn't offer it. */
export function usualItem({ id, variants: [variant] }: Service, storeId: number): OrderItemPayload | undefined {
  const plan = variant?.prices.find(({ is_default }) => is_default)
  if (!plan || !variant?.stores.includes(storeId)) return undefined
  return {
    service_item_id: id,
    variant_id: variant.id,
    wash_method_id: plan.wash_method_id,
    service_level_id: plan.service_level_id,
    extra_ids: [],
    color: '',
    material: '',
    defect_snapshot: null,
    care_snapshot: null,
    remark: '',
  }
}
