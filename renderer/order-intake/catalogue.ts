import type {
  CatalogCategory,
  CatalogPriceRule,
  CatalogService,
  GarmentAttribute,
  OrderCatalog,
} from '../api/catalogue'
import { formatCents, moneyCents } from '../common/values/money'

/** A store's priced catalogue, with what the counter looks up in it all the time. */
export interface Catalogue {
  services: readonly CatalogService[]
  attributes: readonly GarmentAttribute[]
  categories: readonly CatalogCategory[]
  serviceById: ReadonlyMap<number, CatalogService>
  /** Every category's own id and those of all below it. */
  categoryScope: ReadonlyMap<number, readonly number[]>
}

export function indexCatalogue({ services, attributes, categories }: OrderCatalog): Catalogue {
  const categoryScope = new Map<number, number[]>()
  for (const root of categories) collectCategoryIds(root, categoryScope)
  return {
    services,
    attributes: attributes ?? [],
    categories,
    serviceById: new Map(services.map(service => [service.id, service])),
    categoryScope,
  }
}

export const emptyCatalogue = indexCatalogue({ services: [], attributes: [], categories: [] })

/** Notes the category's ids and, on the way, those of every category below it. */
function collectCategoryIds(category: CatalogCategory, scope: Map<number, number[]>): number[] {
  const ids = [category.id]
  for (const child of category.children ?? []) ids.push(...collectCategoryIds(child, scope))
  scope.set(category.id, ids)
  return ids
}

/** The services of a category (0: of every one) whose name holds the search text. Upper and lower case differ. */
export function visibleServices(catalogue: Catalogue, categoryId: number, searchTerm: string): CatalogService[] {
  const scope = new Set(catalogue.categoryScope.get(categoryId))
  return catalogue.services.filter(
    service =>
      (categoryId === 0 || scope.has(service.category_id)) &&
      (searchTerm === '' || service.service_name.includes(searchTerm)),
  )
}

export const isSellable = (service: CatalogService) => service.variants.some(variant => variant.default_price)

/** Where a garment of this service is washed unless the order says otherwise. */
export function processModeText({ process_mode, default_process_mode }: CatalogService): string {
  const mode = process_mode === 'OPTIONAL' ? default_process_mode : process_mode
  return mode === 'FACTORY' ? '工厂加工' : '门店加工'
}

/** The list price is worth showing only when the customer pays less. */
export const hasOriginalPrice = (rule: CatalogPriceRule) =>
  moneyCents(rule.original_price) > moneyCents(rule.sale_price)

/** The lowest default price of the variants, as yuan. */
export function minVariantPrice(service: CatalogService): string {
  const prices = service.variants.flatMap(({ default_price }) => (default_price ? [default_price.sale_price] : []))
  return formatCents(Math.min(...prices.map(moneyCents)))
}

/** "3天" or "24小时"; empty when the service names no duration. */
export const durationText = (duration: number | null | undefined, unit: string) =>
  duration ? `${duration}${unit === 'HOUR' ? '小时' : '天'}` : ''
