import { del, get, getPage, post, put } from '../core/client'
import type { FactoryPriceItem } from './pricePlans'
import type { SiteKind } from './stores'
import { withLists } from './whole'

// The partnership of a factory with one store of another site. Amounts are yuan, times are Unix seconds.

/** ACTIVE: in effect; PENDING: not yet; DISABLED: suspended; EXPIRED: ended. Only an active one can be used. */
export type FactoryPartnershipStatus = 'ACTIVE' | 'PENDING' | 'DISABLED' | 'EXPIRED'

/** What the factory agrees on with a store. */
export interface FactoryPartnership {
  factory_id: number
  client_site_id: number
  client_store_id: number
  price_plan_id: number
  /** May be empty. */
  partner_code: string
  /** "0.00": no warning. */
  balance_warning_amount: string
  status: number
  /** Null leaves that end open. */
  start_time: number | null
  end_time: number | null
  remark: string
}

/** A partnership as the store sees it. */
export interface ClientFactoryPartner {
  id: number
  factory_name: string
  factory_code: string
  factory_site_name: string
  partner_code: string
  price_plan_name: string
  price_plan_code: string
  settlement_mode_name: string
  balance_warning_amount: string
  effective_status: FactoryPartnershipStatus
}

/** The same answer serves both sides. Each reads its own fields. */
export interface FactoryPartnerOptions {
  can_manage_factory: boolean | number
  can_offer_external_service: boolean | number
  factories: { id: number; factory_name: string; status: number }[]
  price_plans: { id: number; factory_id: number; plan_name: string; plan_code: string; status: number }[]
  /** Of the user's own site. */
  client_stores: ClientStore[]
}

export interface ClientStore {
  id: number
  store_name: string
}

export interface FactoryCustomerOverview {
  as_of: number
  summary: { customers: number; stores: number; month_received: number; prepaid_balance: string }
  rows: FactoryCustomer[]
}

interface Received {
  /** Garments that the factory has signed for. */
  month_received: number
  total_received: number
  prepaid_balance: string
}

/** A site with stores that work with the factory. */
export interface FactoryCustomer extends Received {
  site_id: number
  site_name: string
  customer_type: SiteKind
  status: FactoryPartnershipStatus
  store_count: number
  stores: FactoryCustomerStore[]
}

export interface FactoryCustomerStore extends Received {
  partner_id: number
  store_name: string
  status: FactoryPartnershipStatus
  partner_code: string
  /** 0 or missing: none yet. */
  account_id?: number
}

/** What a store sells, by the ids of its own catalogue. */
export interface ClientCombination {
  client_service_item_id: number
  client_variant_id: number
  client_wash_method_id: number
  client_service_level_id: number
}

export interface ClientCombinationNames {
  client_service_name: string
  client_variant_name: string
  client_wash_method_name: string
  client_service_level_name: string
}

export interface FactoryMappingInput extends ClientCombination {
  /** 0: none. */
  price_plan_item_id: number
  status: number
  remark: string
}

/** The factory's price for something that the store sells. */
export interface FactoryServiceMapping extends FactoryMappingInput, ClientCombinationNames {
  id: number
  factory_service_name: string
  factory_variant_name: string
  factory_wash_method_name: string
  factory_service_level_name: string
  /** Null if no price is in effect now. */
  settlement_price: string | null
}

/** Something that the store sells and that can be mapped to a factory's price. */
export interface ClientServiceRule extends ClientCombination, ClientCombinationNames {
  /** The four ids, joined by colons. */
  rule_key: string
  is_mapped: number
  /** 0 or missing: there is no single candidate. */
  suggested_price_plan_item_id?: number
  suggestion_reason: string
}

type PriceNames = 'service_name' | 'variant_name' | 'wash_method_name' | 'service_level_name' | 'price'

/** A price that is in effect now. */
export interface OfferedPrice extends Pick<FactoryPriceItem, PriceNames> {
  price_plan_item_id: number
}

export interface FactoryMappingOptions {
  client_rules: ClientServiceRule[]
  factory_items: OfferedPrice[]
}

export type FactoryMappingItem = ClientCombination & Pick<FactoryMappingInput, 'price_plan_item_id'>

/** What a store can have washed, and for how much. */
export interface FactoryCatalog {
  partner: { factory_name: string }
  price_plan: { plan_name: string; plan_code: string }
  items: FactoryCatalogItem[]
}

export interface FactoryCatalogItem extends OfferedPrice {
  category_name: string
  service_code: string
  mappings: CatalogMapping[]
}

/** The store's own names for what the factory washes. */
export interface CatalogMapping {
  mapping_id: number
  service_name: string
  variant_name: string
  wash_method_name: string
  service_level_name: string
}

export const resolveFactoryPartnerClientStore = (siteId: number, storeId: number) =>
  get<{ client_site_name: string; client_store_name: string }>('laundry/factory/partner/client-store', {
    client_site_id: siteId,
    client_store_id: storeId,
  })
export const addFactoryPartner = async (partnership: FactoryPartnership) =>
  Number((await post<{ id: number }>('laundry/factory/partner', partnership)).id)
/** If there is nothing to offer, the back-end may send no data at all. The same goes for the mappings. */
export const getFactoryPartnerOptions = async () =>
  withLists({ ...(await get<FactoryPartnerOptions>('laundry/factory/partner/options')) }, 'factories', 'price_plans')
export const getClientFactoryPartners = (storeId: number) =>
  getPage<ClientFactoryPartner>('laundry/factory/partner', {
    side: 'client',
    client_store_id: storeId,
    page: 1,
    limit: 100,
  })
export async function getFactoryCatalog(partnerId: number): Promise<FactoryCatalog> {
  const catalog = await get<FactoryCatalog>(`laundry/factory/partner/${partnerId}/catalog`)
  return { ...catalog, items: (catalog.items ?? []).map(item => withLists(item, 'mappings')) }
}

export async function getFactoryCustomerOverview(factoryId: number): Promise<FactoryCustomerOverview> {
  const overview = await get<FactoryCustomerOverview>('laundry/factory/customer/overview', { factory_id: factoryId })
  return { ...overview, rows: (overview.rows ?? []).map(customer => withLists(customer, 'stores')) }
}

export const getFactoryMappings = (partnerId: number, query: { page: number; limit: number }) =>
  getPage<FactoryServiceMapping>(`laundry/factory/partner/${partnerId}/mapping`, query)
export const getFactoryMappingOptions = async (partnerId: number) =>
  withLists(
    { ...(await get<FactoryMappingOptions>(`laundry/factory/partner/${partnerId}/mapping/options`)) },
    'client_rules',
    'factory_items',
  )
/** Adds one mapping, with its status and remark. `addFactoryMappings` adds many at once. */
export const addFactoryMapping = (partnerId: number, mapping: FactoryMappingInput) =>
  post(`laundry/factory/partner/${partnerId}/mapping`, mapping)
export const addFactoryMappings = (partnerId: number, items: FactoryMappingItem[]) =>
  post<{ created_count: number; skipped_count: number }>(`laundry/factory/partner/${partnerId}/mapping`, { items })
export const editFactoryMapping = (partnerId: number, id: number, mapping: FactoryMappingInput) =>
  put(`laundry/factory/partner/${partnerId}/mapping/${id}`, mapping)
export const deleteFactoryMapping = (partnerId: number, id: number) =>
  del(`laundry/factory/partner/${partnerId}/mapping/${id}`)
