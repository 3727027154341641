import type { State } from '../state'
import { isFor, type Partnership, type PriceItem, type PricePlan, type ServiceMapping } from './partnerships'

// What has history stays: the garments that were sent with it name it.

export const hasWashed = ({ factoryOrders }: State, { id }: Partnership, mapping: ServiceMapping) =>
  factoryOrders.some(({ partner_id, items }) => partner_id === id && items.some(one => isFor(mapping, one.garment)))

export const wasCharged = (state: State, { id }: PriceItem) =>
  state.partnerships.some(partnership =>
    partnership.mappings.some(mapping => mapping.price_plan_item_id === id && hasWashed(state, partnership, mapping)),
  )

export const isInUse = ({ partnerships }: State, { id }: PricePlan) =>
  partnerships.some(({ price_plan_id }) => price_plan_id === id)
