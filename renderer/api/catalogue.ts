import { del, get, getPage, post, put } from '../core/client'

/** Where a service's garments are processed; OPTIONAL leaves it to `default_process_mode`. */
export type ProcessMode = 'LOCAL' | 'FACTORY' | 'OPTIONAL'

export type AttributeType = 'color' | 'material' | 'defect' | 'stain' | 'care' | 'annex'

/** What a store sells to one customer, at that customer's prices. */
export interface OrderCatalog {
  services: CatalogService[]
  attributes?: GarmentAttribute[] | null
  categories: CatalogCategory[]
}

export interface CatalogService {
  id: number
  service_name: string
  category_id: number
  image_thumb: string
  image: string
  process_mode: ProcessMode
  default_process_mode: ProcessMode
  /** How long the service takes. With 0 or null the store says when a garment is ready. */
  default_duration: number | null
  /** HOUR for hours, anything else for days. */
  duration_unit: string
  default_price: CatalogPriceRule | null
  variants: CatalogVariant[]
  extras: CatalogExtra[]
}

export interface CatalogVariant {
  id: number
  variant_name: string
  /** Without one the variant can't be sold here. */
  default_price: CatalogPriceRule | null
  price_matrix: CatalogPriceRule[]
}

/** One cell of a variant's prices: a wash method crossed with a service level. */
export interface CatalogPriceRule {
  wash_method_id: number
  wash_method_name: string
  service_level_id: number
  service_level_name: string
  sale_price: string
  original_price: string | null
  is_default: number
  allow_member_discount: number
}

export interface CatalogExtra {
  id: number
  extra_name: string
  /** A percentage of the cell's sale price, or yuan for each garment. */
  price_type: 'percent' | 'fixed'
  price_value: string
}

export interface CatalogCategory {
  id: number
  category_name: string
  children?: CatalogCategory[] | null
}

export interface GarmentAttribute {
  id: number
  attr_type: AttributeType
  attr_name: string
  /** "#RRGGBB", for colours only. */
  color_value?: string | null
}

/** A member's card that can pay for one garment, on terms that hold for this garment. */
export interface EligibleEntitlement {
  id: number
  activity_name: string
  remaining_quantity: number
  consume_quantity: number
  /** The part of the card's value that this garment takes. */
  allocated_amount: string
  include_extra: boolean | number
  allow_top_up: boolean | number
  expire_at?: number | null
}

export interface EntitlementQuery {
  store_id: number
  member_id: number
  service_item_id: number
  wash_method_id: number
  service_level_id: number
  has_extra: 0 | 1
}

export const getOrderCatalog = (storeId: number, memberId = 0) =>
  get<OrderCatalog>(`laundry/service/price/catalog/${storeId}`, { member_id: memberId })

export const getEligibleMarketingEntitlements = (query: EntitlementQuery) =>
  get<EligibleEntitlement[]>('laundry/order/eligible-entitlements', query)

// The records that the owner maintains, and from which the counter sells.

/**
 * What all these records have. `sort` is the owner's order; with `status` 1 the record is on offer, with 0 it isn't.
 */
interface Maintained {
  description?: string | null
  sort: number
  status: number
}

export interface ServiceCategory extends CatalogCategory, Maintained {
  /** 0 at the top. */
  parent_id: number
  icon?: string | null
  /** 1 at the top, 2 below. */
  level: number
  /** The ids of the categories above it, joined by commas. */
  path: string
  children?: ServiceCategory[] | null
}

export interface ServiceCategoryWrite {
  parent_id: number
  category_name: string
  icon: string
  description: string
  sort: number
  status: number
}

export const getServiceCategories = () => get<ServiceCategory[]>('laundry/service/category')
export const addServiceCategory = (body: ServiceCategoryWrite) => post('laundry/service/category', body)
export const editServiceCategory = (id: number, body: ServiceCategoryWrite) =>
  put(`laundry/service/category/${id}`, body)
export const deleteServiceCategory = (id: number) => del(`laundry/service/category/${id}`)

export type WashResource = 'wash_method' | 'service_level' | 'extra' | 'attribute'

export interface WashMethod extends Maintained {
  id: number
  method_name: string
}

export interface ServiceLevel extends Maintained {
  id: number
  level_name: string
}

export type ServiceExtra = CatalogExtra & Maintained
export type AttributeRecord = GarmentAttribute & Maintained

/** A record of any of the four kinds. Each kind uses some of these fields. */
export type WashResourceRow = Maintained & { id: number } & Partial<
    Omit<WashMethod & ServiceLevel & ServiceExtra & AttributeRecord, keyof Maintained | 'id'>
  >
export type WashResourceWrite = Omit<WashResourceRow, 'id'>

export interface WashResourceQuery {
  page: number
  limit: number
  keyword?: string
  status?: string
  attr_type?: AttributeType
}

export const getWashResourcePage = (resource: WashResource, query: WashResourceQuery) =>
  getPage<WashResourceRow>(`laundry/service/${resource}`, query)
/** Without an id a new record is made. */
export const saveWashResource = (resource: WashResource, body: WashResourceWrite, id = 0) =>
  id ? put(`laundry/service/${resource}/${id}`, body) : post(`laundry/service/${resource}`, body)
export const deleteWashResource = (resource: WashResource, id: number) => del(`laundry/service/${resource}/${id}`)

/** What an extra is offered for. Without any relation it is offered for every service. */
export interface ExtraRelation {
  target_type: 'category' | 'service'
  target_id: number
}

export interface ExtraRelationOptions {
  categories?: ServiceCategory[] | null
  service_items?: Pick<ServiceItem, 'id' | 'service_name'>[] | null
}

export const getExtraRelationOptions = () => get<ExtraRelationOptions>('laundry/service/extra/options')
export const getExtraRelations = async (extraId: number): Promise<ExtraRelation[]> =>
  (await get<ExtraRelation[] | null>(`laundry/service/extra/${extraId}/relation`)) ?? []
/** Replaces the whole list. */
export const saveExtraRelations = (extraId: number, relations: ExtraRelation[]) =>
  put(`laundry/service/extra/${extraId}/relation`, { relations })

export interface ServiceItemWrite {
  category_id: number
  service_name: string
  short_name: string
  unit_type: string
  process_mode: ProcessMode
  default_process_mode: ProcessMode
  /** null: not set. */
  default_duration: number | null
  duration_unit: string
  image: string
  description: string
  sort: number
  status: number
}

/** Numbers may come as texts. */
export interface ServiceItem extends ServiceItemWrite {
  id: number
  service_code: string
}

export interface Choice {
  value: string
  label: string
}

export interface ServiceItemOptions {
  categories?: ServiceCategory[] | null
  service_item_total?: number
  /** By category id. */
  service_item_counts?: Record<string, number>
  unit_types?: Choice[]
  process_modes?: Choice[]
  default_process_modes?: Choice[]
  duration_units?: Choice[]
}

export interface ServiceItemQuery {
  page: number
  limit: number
  keyword?: string
  /** 0: all. */
  category_id?: number
}

export interface BatchFactoryResult {
  updated_count: number
  failed_count?: number
}

export const getServiceItemOptions = () => get<ServiceItemOptions>('laundry/service/item/options')
export const getServiceItemPage = (query: ServiceItemQuery) => getPage<ServiceItem>('laundry/service/item', query)
export const getServiceItem = (id: number) => get<ServiceItem>(`laundry/service/item/${id}`)
export const addServiceItem = (body: ServiceItemWrite) => post('laundry/service/item', body)
export const editServiceItem = (id: number, body: ServiceItemWrite) => put(`laundry/service/item/${id}`, body)
export const deleteServiceItem = (id: number) => del(`laundry/service/item/${id}`)
export const batchFactoryServiceItems = (scope: 'ALL' | 'SELECTED', ids: number[] = []) =>
  put<BatchFactoryResult>('laundry/service/item/batch-factory', { scope, ids })

export interface ServiceVariant {
  id: number
  service_item_id: number
  variant_name: string
  status: number
}

// Variants are changed through their service. The back-end tells the three changes apart by their fields.

/** With `enableStoreId` that store sells the variant at once. */
export const appendServiceVariant = (serviceId: number, name: string, enableStoreId = 0) =>
  put<ServiceVariant>(`laundry/service/item/${serviceId}`, { append_variant: name, enable_store_id: enableStoreId })
export const renameServiceVariant = (serviceId: number, variantId: number, name: string) =>
  put<ServiceVariant>(`laundry/service/item/${serviceId}`, { rename_variant: { id: variantId, variant_name: name } })
/** Removes the variant and all its prices. */
export const removeServiceVariant = (serviceId: number, variantId: number) =>
  put(`laundry/service/item/${serviceId}`, { remove_variant_id: variantId, remove_variant_config: 1 })

export interface PriceOptions {
  stores: { id: number; store_name: string }[]
  categories: ServiceCategory[]
  service_items: Pick<ServiceItem, 'id' | 'category_id' | 'service_name' | 'service_code' | 'status'>[]
  variants: ServiceVariant[]
  wash_methods: Pick<WashMethod, 'id' | 'method_name' | 'status'>[]
  service_levels: Pick<ServiceLevel, 'id' | 'level_name' | 'status'>[]
  /** 1: the user may set prices for the whole site. */
  can_manage_site_default: number
}

/** The price of a variant with one wash plan in one store, or (store 0) in all that have none of their own. */
export interface PriceRule {
  id: number
  store_id: number
  store_name?: string
  service_item_id: number
  service_name: string
  variant_id: number
  variant_name: string
  /** 0 in old rules, which nobody can edit any more. */
  wash_method_id: number
  wash_method_name: string
  service_level_id: number
  service_level_name: string
  price: string
  original_price: string | null
  allow_member_discount: number
  is_default: number
  status: number
  /** 1: the site's price, listed for a store that has none of its own. */
  is_inherited?: number
  effective_store_id?: number
}

export interface PriceQuery {
  page: number
  limit: number
  service_item_id: number
  /** Empty: the prices of the site and of all stores; 0: the site's. */
  store_id: number | ''
  /** A store whose prices are wanted, including those that it takes from the site; 0: none. */
  effective_store_id: number
  status: number | ''
}

export interface VariantPrice {
  variant_id: number
  price: string
  original_price: string | null
  allow_member_discount: number
  is_default: number
  status: number
}

/** The prices of one wash plan, for one store or for the site. They are stored together or not at all. */
export interface VariantPriceBatch {
  store_id: number
  service_item_id: number
  /** 1: the store sells these variants from now on. */
  enable_store_variants: number
  wash_method_id: number
  service_level_id: number
  variants: VariantPrice[]
}

export const getPriceOptions = () => get<PriceOptions>('laundry/service/price/options')
export const getPricePage = (query: PriceQuery) => getPage<PriceRule>('laundry/service/price', query)
/** `id` is the rule that was opened, if any. What is written depends only on the body. */
export const saveVariantPrices = (body: VariantPriceBatch, id = 0) =>
  id ? put(`laundry/service/price/${id}`, body) : post('laundry/service/price', body)
export const deletePriceRule = (id: number) => del(`laundry/service/price/${id}`)
