import type {
  AttributeRecord,
  CatalogCategory,
  CatalogExtra,
  CatalogPriceRule,
  CatalogService,
  CatalogVariant,
  ExtraRelation,
  OrderCatalog,
  PriceRule,
  ServiceCategoryWrite,
  ServiceExtra,
  ServiceItem,
  ServiceLevel,
  WashMethod,
} from '../../../renderer/api/catalogue'
import { Refusal, type Routes } from '../frame'
import { memberPercent } from '../members/members'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { memberPrice } from './pricing'

declare module '../state' {
  interface State {
    /** The catalogue of each site. Changed prices apply from the next request on. */
    catalogues: Map<number, Catalogue>
  }
}

/** A site's services and their prices. */
export interface Catalogue {
  categories: Category[]
  washMethods: WashMethod[]
  serviceLevels: ServiceLevel[]
  services: Service[]
  extras: Extra[]
  attributes: AttributeRecord[]
}

/** A category's place in the tree is its place among the `children`. */
export type Category = Omit<ServiceCategoryWrite, 'parent_id'> & { id: number; children: Category[] }

export interface Service extends ServiceItem {
  variants: Variant[]
}

export interface Variant {
  id: number
  variant_name: string
  /** 1 enabled, 0 disabled; so in all these records. */
  status: number
  /** The stores that sell it. */
  stores: number[]
  prices: Price[]
}

/** The price of a variant in one wash plan. The site's price applies in every store that has none of its own. */
export interface Price extends Pick<
  PriceRule,
  | 'id'
  | 'wash_method_id'
  | 'service_level_id'
  | 'price'
  | 'original_price'
  | 'allow_member_discount'
  | 'is_default'
  | 'status'
> {
  /** 0: the price of the whole site. */
  store_id: number
}

export interface Extra extends ServiceExtra {
  /**
   * The services and categories that the extra is for, including categories below them; none: it is for all services.
   */
  relations: ExtraRelation[]
}

/** What a price depends on besides the service. */
export interface Buyer {
  storeId: number
  /** Percentage of the price that the customer pays; 100 for guests. */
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
  services: inOrder(catalogue.services)
    .map(service => pricedService(catalogue, service, buyer))
    .filter(({ variants }) => variants.length),
  attributes: onOffer(catalogue.attributes),
  categories: offeredCategories(catalogue.categories),
})

const offeredCategories = (categories: Category[]): CatalogCategory[] =>
  onOffer(categories).map(({ id, category_name, children }) => ({
    id,
    category_name,
    children: offeredCategories(children),
  }))

/** Sorts records as the owner has arranged them, and by age if they have the same place. */
export const inOrder = <Row extends { id: number; sort: number }>(rows: readonly Row[]) =>
  rows.toSorted((one, other) => one.sort - other.sort || one.id - other.id)

const onOffer = <Row extends { id: number; sort: number; status: number }>(rows: readonly Row[]) =>
  inOrder(rows).filter(({ status }) => status === 1)

/** A service as it is offered: the counter shows it, and orders are priced by it. What isn't sold has no variants. */
export function pricedService(catalogue: Catalogue, service: Service, buyer: Buyer): CatalogService {
  const path = categoriesTo(catalogue.categories, service.category_id)
  const isOffered = [service, ...path].every(({ status }) => status === 1)
  const variants = service.variants
    .filter(({ status, stores }) => isOffered && status === 1 && stores.includes(buyer.storeId))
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
    // With several variants the counter shows the lowest price.
    default_price: variants.length === 1 ? (variants[0]?.default_price ?? null) : null,
    variants,
    extras: extrasFor(
      catalogue,
      service.id,
      path.map(({ id }) => id),
    ),
  }
}

function pricedVariant(catalogue: Catalogue, variant: Variant, { storeId, percent }: Buyer): CatalogVariant {
  const methods = inOrder(catalogue.washMethods)
  const levels = inOrder(catalogue.serviceLevels)
  const matrix = rulesInEffect(variant, storeId)
    .filter(({ status }) => status === 1)
    .map(rule => ({
      rule,
      method: methods.findIndex(({ id }) => id === rule.wash_method_id),
      level: levels.findIndex(({ id }) => id === rule.service_level_id),
    }))
    .sort((one, other) => one.method - other.method || one.level - other.level)
    .map(({ rule, method, level }): CatalogPriceRule => ({
      wash_method_id: rule.wash_method_id,
      wash_method_name: methods[method]?.method_name ?? '',
      service_level_id: rule.service_level_id,
      service_level_name: levels[level]?.level_name ?? '',
      ...memberPrice(rule.price, rule.original_price, rule.allow_member_discount ? percent : 100),
      is_default: rule.is_default,
      allow_member_discount: rule.allow_member_discount,
    }))
  return {
    id: variant.id,
    variant_name: variant.variant_name,
    default_price: matrix.find(({ is_default }) => is_default) ?? matrix[0] ?? null,
    price_matrix: matrix,
  }
}

/**
 * The prices that apply in a store: its own, and the site's where it has none. If both have a default, the store's own
 * is the default.
 */
export function rulesInEffect(variant: Variant, storeId: number): Price[] {
  const rules = variant.prices.filter(rule => isInEffect(rule, variant, storeId))
  const hasDefault = rules.some(({ store_id, is_default }) => store_id === storeId && is_default)
  return rules.map(rule => (hasDefault && rule.store_id !== storeId ? { ...rule, is_default: 0 } : rule))
}

/** A store's own price replaces the site's price for the same wash plan. */
const isInEffect = (rule: Price, { prices }: Variant, storeId: number) =>
  rule.store_id === storeId ||
  (rule.store_id === 0 && !prices.some(own => own.store_id === storeId && isSamePlan(own, rule)))

type Plan = Pick<Price, 'wash_method_id' | 'service_level_id'>
export const isSamePlan = (one: Plan, other: Plan) =>
  one.wash_method_id === other.wash_method_id && one.service_level_id === other.service_level_id

const extrasFor = ({ extras }: Catalogue, serviceId: number, path: number[]): CatalogExtra[] =>
  onOffer(extras)
    .filter(
      ({ relations }) =>
        !relations.length ||
        relations.some(({ target_type, target_id }) =>
          target_type === 'service' ? target_id === serviceId : path.includes(target_id),
        ),
    )
    .map(({ id, extra_name, price_type, price_value }) => ({ id, extra_name, price_type, price_value }))

/**
 * Whether something for these categories also applies to the category at the end of `path`. Without categories it
 * applies to all.
 */
export const isFor = (categories: number[], path: number[]) =>
  !categories.length || categories.some(id => path.includes(id))

/** The category and all above it, the topmost first. */
export const pathTo = (categories: Category[], id: number) => categoriesTo(categories, id).map(category => category.id)

export function categoriesTo(categories: Category[], id: number): Category[] {
  for (const category of categories) {
    if (category.id === id) return [category]
    const below = categoriesTo(category.children, id)
    if (below.length) return [category, ...below]
  }
  return []
}
