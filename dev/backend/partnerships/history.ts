import type { State } from '../state'
import { isFor, type Partnership, type PriceItem, type PricePlan, type ServiceMapping } from './partnerships'

// Records that garments were sent with can't be deleted, since the garments refer to them.

export const hasWashed = ({ factoryOrders }: State, { id }: Partnership, mapping: ServiceMapping) =>
  factoryOrders.some(({ partner_id, items }) => partner_id === id && items.some(one => isFor(mapping, one.garment)))

export const wasCharged = (state: State, { id }: PriceItem) =>
  state.partnerships.some(partnership =>
    partnership.mappings.some(mapping => mapping.price_plan_item_id === id && hasWashed(state, partnership, mapping)),
  )

export const isInUse = ({ partnerships }: State, { id }: PricePlan) =>
  partnerships.some(({ price_plan_id }) => price_plan_id === id)
