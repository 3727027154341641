import { del, get, getPage, post, put } from '../core/client'
import { withLists } from './whole'

// What a factory charges the stores that it washes for. Amounts are yuan, times are Unix seconds.

export interface FactoryPricePlanInput {
  factory_id: number
  plan_name: string
  description: string
  is_default: number
  status: number
  /** Null leaves that end open. */
  start_time: number | null
  end_time: number | null
}

export interface FactoryPricePlan extends FactoryPricePlanInput {
  id: number
  factory_name: string
  /** Made by the back-end. */
  plan_code: string
  item_count: number
  status_name: string
}

/** By the ids of the factory's own catalogue. Method or level 0: any. */
export interface FactoryPriceItemInput {
  service_item_id: number
  variant_id: number
  wash_method_id: number
  service_level_id: number
  price: string
  original_price: string | null
  status: number
  remark: string
}

export interface FactoryPriceItem extends FactoryPriceItemInput {
  id: number
  service_name: string
  service_code: string
  variant_name: string
  wash_method_name: string
  service_level_name: string
  status_name: string
}

/** What a factory can price. */
export interface FactoryPriceOptions {
  factories: { id: number; factory_name: string }[]
  service_items: PricedService[]
  service_categories: { id: number; category_name: string }[]
  variants: { id: number; service_item_id: number; variant_name: string; status: number }[]
  wash_methods: { id: number; method_name: string; status: number }[]
  service_levels: { id: number; level_name: string; status: number }[]
}

export interface PricedService {
  id: number
  service_name: string
  service_code: string
  category_id: number
  status: number
}

export interface FactoryPricePlanQuery {
  factory_id: number
  page: number
  limit: number
  keyword: string
}

export const getFactoryPriceOptions = async () =>
  withLists(
    await get<FactoryPriceOptions>('laundry/factory/price_plan/options'),
    ...(['factories', 'service_items', 'service_categories'] as const),
    ...(['variants', 'wash_methods', 'service_levels'] as const),
  )
export const getFactoryPricePlans = (query: FactoryPricePlanQuery) =>
  getPage<FactoryPricePlan>('laundry/factory/price_plan', query)
export const addFactoryPricePlan = async (plan: FactoryPricePlanInput) =>
  Number((await post<{ id: number }>('laundry/factory/price_plan', plan)).id)
export const editFactoryPricePlan = (id: number, plan: FactoryPricePlanInput) =>
  put(`laundry/factory/price_plan/${id}`, plan)
export const deleteFactoryPricePlan = (id: number) => del(`laundry/factory/price_plan/${id}`)

export const getFactoryPriceItems = async (planId: number) =>
  (await get<{ items?: FactoryPriceItem[] }>(`laundry/factory/price_plan/${planId}/item/matrix`)).items ?? []
export const addFactoryPriceItem = (planId: number, item: FactoryPriceItemInput) =>
  post(`laundry/factory/price_plan/${planId}/item`, item)
export const editFactoryPriceItem = (planId: number, id: number, item: FactoryPriceItemInput) =>
  put(`laundry/factory/price_plan/${planId}/item/${id}`, item)
export const deleteFactoryPriceItem = (planId: number, id: number) =>
  del(`laundry/factory/price_plan/${planId}/item/${id}`)
/** Answers with how many were copied. */
export async function copyFactoryPriceItems(planId: number, sourcePlanId: number): Promise<number> {
  const { copied_count } = await post<{ copied_count: number }>(`laundry/factory/price_plan/${planId}/item/copy`, {
    source_plan_id: sourcePlanId,
  })
  return Number(copied_count)
}
