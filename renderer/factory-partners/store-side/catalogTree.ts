import type { FactoryCatalogItem } from '../../api/partnerships'
import { priceTree } from '../priceTree'

/** Two names under one code are two services. */
export const catalogRows = (items: readonly FactoryCatalogItem[]) =>
  priceTree(items, ({ category_name, service_code, service_name }) => ({
    category: category_name || '未分类',
    categoryName: category_name || '未分类',
    service: `${service_code} ${service_name}`,
    serviceName: service_name,
    code: '',
  }))
