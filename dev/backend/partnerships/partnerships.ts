import type { State } from '../state'

declare module '../state' {
  interface State {
    partnerships: Partnership[]
    pricePlans: PricePlan[]
  }
}

/** One factory washes for one store. Times are Unix seconds, null: open. */
export interface Partnership {
  id: number
  factory_id: number
  client_site_id: number
  client_store_id: number
  price_plan_id: number
  partner_code: string
  /** "0.00": no warning. */
  balance_warning_amount: string
  /** 1 in effect, 0 suspended. */
  status: number
  start_time: number | null
  end_time: number | null
  remark: string
  mappings: ServiceMapping[]
}

export type PartnershipStatus = 'ACTIVE' | 'PENDING' | 'DISABLED' | 'EXPIRED'

/** Which price counts for what the store sells, by the ids of the store's own catalogue. */
export interface ServiceMapping {
  id: number
  client_service_item_id: number
  client_variant_id: number
  client_wash_method_id: number
  client_service_level_id: number
  /** 0: none. */
  price_plan_item_id: number
  status: number
  remark: string
}

export interface PricePlan {
  id: number
  factory_id: number
  plan_code: string
  plan_name: string
  description: string
  is_default: number
  status: number
  start_time: number | null
  end_time: number | null
  items: PriceItem[]
}

/** What the factory asks, by the ids of its own catalogue. Method or level 0: any. */
export interface PriceItem {
  id: number
  service_item_id: number
  variant_id: number
  wash_method_id: number
  service_level_id: number
  price: string
  original_price: string | null
  status: number
  remark: string
}

interface Period {
  start_time: number | null
  end_time: number | null
}

const hasBegun = ({ start_time }: Period, now: number) => !start_time || start_time <= now
const hasEnded = ({ end_time }: Period, now: number) => Boolean(end_time) && Number(end_time) <= now

export function partnershipStatus(partnership: Partnership, now = Date.now() / 1000): PartnershipStatus {
  if (partnership.status !== 1) return 'DISABLED'
  if (!hasBegun(partnership, now)) return 'PENDING'
  return hasEnded(partnership, now) ? 'EXPIRED' : 'ACTIVE'
}

export const partnershipOf = ({ partnerships }: State, id: number) => partnerships.find(one => one.id === id)

/** Under which a store's garments go to a factory, unless they have their own already. */
export function defaultPartnership(state: State, storeId: number): Partnership | undefined {
  const store = state.stores.find(({ id }) => id === storeId)
  const partnership = partnershipOf(state, store?.default_factory_partner_id ?? 0)
  return partnership?.client_store_id === storeId && partnershipStatus(partnership) === 'ACTIVE'
    ? partnership
    : undefined
}

/** What a store sold, and who is to wash it. */
export interface WashedElsewhere {
  factory_partner_id: number
  service_item_id: number
  variant_id: number
  wash_method_id: number
  service_level_id: number
}

/** The mapping that leads from what was sold to a price, whether it counts at the moment or not. */
function mappingFor(partnership: Partnership, sold: WashedElsewhere): ServiceMapping | undefined {
  return partnership.mappings.find(
    mapping =>
      mapping.client_service_item_id === sold.service_item_id &&
      mapping.client_variant_id === sold.variant_id &&
      mapping.client_wash_method_id === sold.wash_method_id &&
      mapping.client_service_level_id === sold.service_level_id,
  )
}

/** What the factory gets for washing it now, or why it can't go there. */
export function settlement(state: State, sold: WashedElsewhere): { price: string } | { reason: string } {
  const partnership = partnershipOf(state, sold.factory_partner_id)
  if (!partnership) return { reason: '门店没有合作工厂' }
  const status = partnershipStatus(partnership)
  if (status !== 'ACTIVE') return { reason: reasons[status] }
  const mapping = mappingFor(partnership, sold)
  if (!mapping || mapping.status !== 1) return { reason: '该服务尚未对应工厂价格' }
  const plan = state.pricePlans.find(({ id }) => id === partnership.price_plan_id)
  const item = plan?.items.find(({ id }) => id === mapping.price_plan_item_id)
  const now = Date.now() / 1000
  const counts = plan?.status === 1 && hasBegun(plan, now) && !hasEnded(plan, now) && item?.status === 1
  return counts ? { price: item.price } : { reason: '工厂未给该服务定价' }
}

const reasons = { PENDING: '与工厂的合作尚未生效', DISABLED: '与工厂的合作已暂停', EXPIRED: '与工厂的合作已到期' }
