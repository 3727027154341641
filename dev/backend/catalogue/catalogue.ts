import type {
  CatalogCategory,
  CatalogExtra,
  CatalogPriceRule,
  CatalogService,
  CatalogVariant,
  GarmentAttribute,
  OrderCatalog,
  ProcessMode,
} from '../../../renderer/api/catalogue'
import { Refusal, type Routes } from '../frame'
import { memberPercent } from '../members/members'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { memberPrice } from './pricing'

declare module '../state' {
  interface State {
    /** By site. A price changed here counts from the next request on. */
    catalogues: Map<number, Catalogue>
  }
}

/** What a site washes, and for how much. */
export interface Catalogue {
  categories: Category[]
  washMethods: WashMethod[]
  serviceLevels: ServiceLevel[]
  services: ServiceItem[]
  extras: Extra[]
  attributes: GarmentAttribute[]
}

export interface Category extends CatalogCategory {
  children: Category[]
}

export interface WashMethod {
  id: number
  method_name: string
}

export interface ServiceLevel {
  id: number
  level_name: string
}

export interface ServiceItem {
  id: number
  category_id: number
  service_name: string
  image: string
  process_mode: ProcessMode
  default_process_mode: ProcessMode
  default_duration: number | null
  duration_unit: string
  /** 1 enabled, 0 disabled; so in all these records. */
  status: number
  variants: Variant[]
}

export interface Variant {
  id: number
  variant_name: string
  status: number
  /** The stores that sell it. */
  stores: number[]
  prices: PriceRule[]
}

/** What one wash plan costs, in every store that has no rule of its own for it. */
export interface PriceRule {
  id: number
  /** 0: the whole site's. */
  store_id: number
  wash_method_id: number
  service_level_id: number
  price: string
  original_price: string | null
  allow_member_discount: number
  is_default: number
  status: number
}

export interface Extra extends CatalogExtra {
  /** The categories, with all below them, that it is for; none: every one. */
  categories: number[]
}

/** Where and for whom something is priced. */
export interface Buyer {
  storeId: number
  /** Of the price; 100 for guests. */
  percent: number | string
}

export function catalogueRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/service/price/catalog/:storeId', 'laundry_order_add', ({ account, params, query }) => {
    const store = storeOf(state, account, Number(params.storeId))
    return orderCatalog(catalogueOf(state, store.site_id), {
      storeId: store.id,
      percent: memberPercent(state, account, Number(query.member_id)),
    })
  })
}

export function catalogueOf(state: State, siteId: number): Catalogue {
  const catalogue = state.catalogues.get(siteId)
  if (!catalogue) throw new Refusal('当前站点没有服务项目')
  return catalogue
}

const orderCatalog = (catalogue: Catalogue, buyer: Buyer): OrderCatalog => ({
  services: catalogue.services
    .filter(({ status, variants }) => status === 1 && variants.some(variant => isSold(variant, buyer)))
    .map(service => pricedService(catalogue, service, buyer)),
  attributes: catalogue.attributes,
  categories: catalogue.categories,
})

const isSold = ({ status, stores }: Variant, { storeId }: Buyer) => status === 1 && stores.includes(storeId)

/** A service as it is offered: the counter shows it, and orders are priced by it. */
export function pricedService(catalogue: Catalogue, service: ServiceItem, buyer: Buyer): CatalogService {
  const variants = service.variants
    .filter(variant => isSold(variant, buyer))
    .map(variant => pricedVariant(catalogue, variant, buyer))
  return {
    id: service.id,
    service_name: service.service_name,
    category_id: service.category_id,
    image_thumb: service.image,
    image: service.image,
    process_mode: service.process_mode,
    default_process_mode: service.default_process_mode,
    default_duration: service.default_duration,
    duration_unit: service.duration_unit,
    // Of several variants the counter names the lowest price.
    default_price: variants.length === 1 ? (variants[0]?.default_price ?? null) : null,
    variants,
    extras: extrasFor(catalogue, service.category_id),
  }
}

function pricedVariant(catalogue: Catalogue, variant: Variant, { storeId, percent }: Buyer): CatalogVariant {
  const matrix = variant.prices
    .filter(rule => isInEffect(rule, variant, storeId) && rule.status === 1)
    .map((rule): CatalogPriceRule => ({
      wash_method_id: rule.wash_method_id,
      wash_method_name: catalogue.washMethods.find(({ id }) => id === rule.wash_method_id)?.method_name ?? '',
      service_level_id: rule.service_level_id,
      service_level_name: catalogue.serviceLevels.find(({ id }) => id === rule.service_level_id)?.level_name ?? '',
      ...memberPrice(rule.price, rule.original_price, rule.allow_member_discount ? percent : 100),
      is_default: rule.is_default,
      allow_member_discount: rule.allow_member_discount,
    }))
    .sort((a, b) => a.wash_method_id - b.wash_method_id || a.service_level_id - b.service_level_id)
  return {
    id: variant.id,
    variant_name: variant.variant_name,
    default_price: matrix.find(({ is_default }) => is_default) ?? matrix[0] ?? null,
    price_matrix: matrix,
  }
}

/** A store's own rule goes before the site's for the same wash plan. */
const isInEffect = (rule: PriceRule, { prices }: Variant, storeId: number) =>
  rule.store_id === storeId ||
  (rule.store_id === 0 &&
    !prices.some(
      own =>
        own.store_id === storeId &&
        own.wash_method_id === rule.wash_method_id &&
        own.service_level_id === rule.service_level_id,
    ))

const extrasFor = (catalogue: Catalogue, categoryId: number): CatalogExtra[] => {
  const path = pathTo(catalogue.categories, categoryId)
  return catalogue.extras
    .filter(({ categories }) => isFor(categories, path))
    .map(({ id, extra_name, price_type, price_value }) => ({ id, extra_name, price_type, price_value }))
}

/** Whether what is for these categories, or for all when there are none, is for the category that `path` leads to. */
export const isFor = (categories: number[], path: number[]) =>
  !categories.length || categories.some(id => path.includes(id))

/** The category and all above it, the topmost first. */
export function pathTo(categories: Category[], id: number): number[] {
  for (const category of categories) {
    if (category.id === id) return [id]
    const below = pathTo(category.children, id)
    if (below.length) return [category.id, ...below]
  }
  return []
}
