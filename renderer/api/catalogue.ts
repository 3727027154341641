import { get } from '../core/client'

/** Where a service's garments are processed; OPTIONAL leaves it to `default_process_mode`. */
export type ProcessMode = 'LOCAL' | 'FACTORY' | 'OPTIONAL'

export type AttributeType = 'color' | 'material' | 'defect' | 'stain' | 'care' | 'annex'

/** What a store sells to one customer, every price already that customer's. */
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
  /** 0 or absent: the store says when it is ready. */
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
