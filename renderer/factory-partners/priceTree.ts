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
  const categories = new Map<unknown, { row: CategoryRow; services: Map<unknown, PriceTreeRow<Price>[]> }>()
  for (const [at, price] of prices.entries()) {
    const place = placeOf(price)
    const category = categories.get(place.category) ?? {
      row: { type: 'category', key: `category-${place.category}`, label: place.categoryName, services: 0, prices: 0 },
      services: new Map<unknown, PriceTreeRow<Price>[]>(),
    }
    categories.set(place.category, category)
    const known = category.services.get(place.service)
    const key = `${category.row.key}-service-${place.service}`
    const rows = known ?? [{ type: 'service', key, label: place.serviceName, code: place.code, prices: 0 }]
    if (!known) {
      category.services.set(place.service, rows)
      category.row.services++
    }
    category.row.prices++
    if (rows[0]?.type === 'service') rows[0].prices++
    rows.push({ type: 'price', key: `price-${at}`, price })
  }
  return [...categories.values()].flatMap(({ row, services }) => [row, ...[...services.values()].flat()])
}
