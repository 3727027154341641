import type { FactoryCatalogItem } from '../../api/partnerships'
import { priceTree } from '../priceTree'

/** Services are told apart by code and name: the same code may stand for two services. */
export const catalogRows = (items: readonly FactoryCatalogItem[]) =>
  priceTree(items, ({ category_name, service_code, service_name }) => ({
    category: category_name || '未分类',
    categoryName: category_name || '未分类',
    service: `${service_code} ${service_name}`,
    serviceName: service_name,
    code: '',
  }))
