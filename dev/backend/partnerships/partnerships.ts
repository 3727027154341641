import type {
  ClientCombination,
  FactoryMappingInput,
  FactoryPartnership,
  FactoryPartnershipStatus,
} from '../../../renderer/api/partnerships'
import type { FactoryPriceItemInput, FactoryPricePlanInput } from '../../../renderer/api/pricePlans'
import type { State } from '../state'
import type { Combination } from './combinations'
import type { PrepaidAccount } from './prepaidAccounts'

declare module '../state' {
  interface State {
    partnerships: Partnership[]
    pricePlans: PricePlan[]
  }
}

/** The site whose accounts run the factories. */
export const factorySite = 103

/** A factory that washes for a store. */
export interface Partnership extends FactoryPartnership {
  id: number
  mappings: ServiceMapping[]
  account: PrepaidAccount
}

/** Which of the factory's prices applies to a service of the store; the ids are those of the store's catalogue. */
export interface ServiceMapping extends FactoryMappingInput {
  id: number
}

export interface PricePlan extends FactoryPricePlanInput {
  id: number
  plan_code: string
  items: PriceItem[]
}

export interface PriceItem extends FactoryPriceItemInput {
  id: number
}

interface Period {
  start_time: number | null
  end_time: number | null
}

const hasBegun = ({ start_time }: Period) => !start_time || start_time <= Date.now() / 1000
const hasEnded = ({ end_time }: Period) => Boolean(end_time) && Number(end_time) <= Date.now() / 1000

export function partnershipStatus(partnership: Partnership): FactoryPartnershipStatus {
  if (partnership.status !== 1) return 'DISABLED'
  if (!hasBegun(partnership)) return 'PENDING'
  return hasEnded(partnership) ? 'EXPIRED' : 'ACTIVE'
}

export const partnershipOf = ({ partnerships }: State, id: number) => partnerships.find(one => one.id === id)

/** The partnership for a store's new garments, if it has an active default one. */
export function defaultPartnership(state: State, storeId: number): Partnership | undefined {
  const store = state.stores.find(({ id }) => id === storeId)
  return activePartnership(state, storeId, store?.default_factory_partner_id ?? 0)
}

/** The partnership, if it belongs to the store and is active. */
export function activePartnership(state: State, storeId: number, id: number): Partnership | undefined {
  const partnership = partnershipOf(state, id)
  return partnership?.client_store_id === storeId && partnershipStatus(partnership) === 'ACTIVE'
    ? partnership
    : undefined
}

/** What a store sold, and the partnership that washes it. */
export interface WashedElsewhere extends Combination {
  factory_partner_id: number
}

/** The combination in the store's catalogue that a mapping is for. */
export const soldAs = (mapping: ClientCombination): Combination => ({
  service_item_id: mapping.client_service_item_id,
  variant_id: mapping.client_variant_id,
  wash_method_id: mapping.client_wash_method_id,
  service_level_id: mapping.client_service_level_id,
})

export const isFor = (mapping: ClientCombination, sold: Combination) =>
  mapping.client_service_item_id === sold.service_item_id &&
  mapping.client_variant_id === sold.variant_id &&
  mapping.client_wash_method_id === sold.wash_method_id &&
  mapping.client_service_level_id === sold.service_level_id

/** The price that a mapping leads to, if it applies at the moment. */
export function priceOf(state: State, { price_plan_id }: Partnership, mapping: ServiceMapping): PriceItem | undefined {
  return offeredPrices(state, price_plan_id).find(({ id }) => id === mapping.price_plan_item_id)
}

/** The prices of a plan that apply at the moment. */
export function offeredPrices({ pricePlans }: State, planId: number): PriceItem[] {
  const plan = pricePlans.find(({ id }) => id === planId)
  if (plan?.status !== 1 || !hasBegun(plan) || hasEnded(plan)) return []
  return plan.items.filter(({ status }) => status === 1)
}

/** What the factory gets for washing it now, or why it can't go there. */
export function settlement(state: State, sold: WashedElsewhere): { price: string } | { reason: string } {
  const partnership = partnershipOf(state, sold.factory_partner_id)
  if (!partnership) return { reason: '门店没有合作工厂' }
  const status = partnershipStatus(partnership)
  if (status !== 'ACTIVE') return { reason: reasons[status] }
  // Also finds a disabled mapping, which is refused below.
  const mapping = partnership.mappings.find(mapping => isFor(mapping, sold))
  if (mapping?.status !== 1) return { reason: '该服务尚未对应工厂价格' }
  const item = priceOf(state, partnership, mapping)
  return item ? { price: item.price } : { reason: '工厂未给该服务定价' }
}

const reasons = { PENDING: '与工厂的合作尚未生效', DISABLED: '与工厂的合作已暂停', EXPIRED: '与工厂的合作已到期' }
