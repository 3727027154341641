/** Where a price stands in the tree. */
export interface PricePlace {
  category: string | number
  categoryName: string
  service: string | number
  serviceName: string
  /** Shown beside the service; empty: not shown. */
  code: string
}

export interface CategoryRow {
  type: 'category'
  key: string
  label: string
  services: number
  prices: number
}

export interface ServiceRow {
  type: 'service'
  key: string
  label: string
  code: string
  prices: number
}

export interface PriceRow<Price> {
  type: 'price'
  key: string
  price: Price
}

export type PriceTreeRow<Price> = CategoryRow | ServiceRow | PriceRow<Price>

/** Arranges prices as a tree: categories, their services, and their prices, each in the order of its first price. */
export function priceTree<Price>(
  prices: readonly Price[],
  placeOf: (price: Price) => PricePlace,
): PriceTreeRow<Price>[] {
  type Service = { row: ServiceRow; prices: PriceRow<Price>[] }
  const categories = new Map<unknown, { row: CategoryRow; services: Map<unknown, Service> }>()
  for (const [at, price] of prices.entries()) {
    const place = placeOf(price)
    const category = categories.get(place.category) ?? {
      row: { type: 'category', key: `category-${place.category}`, label: place.categoryName, services: 0, prices: 0 },
      services: new Map<unknown, Service>(),
    }
    categories.set(place.category, category)
    const key = `${category.row.key}-service-${place.service}`
    const service = category.services.get(place.service) ?? {
      row: { type: 'service', key, label: place.serviceName, code: place.code, prices: 0 },
      prices: [],
    }
    category.services.set(place.service, service)
    category.row.services = category.services.size
    category.row.prices++
    service.row.prices++
    service.prices.push({ type: 'price', key: `price-${at}`, price })
  }
  return [...categories.values()].flatMap(({ row, services }) => [
    row,
    ...[...services.values()].flatMap(service => [service.row, ...service.prices]),
  ])
}
