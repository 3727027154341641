import type {
  FactoryPriceItem,
  FactoryPriceItemInput,
  FactoryPriceOptions,
  FactoryPricePlan,
  FactoryPricePlanInput,
} from '../../../renderer/api/pricePlans'
import type { PageResult } from '../../../renderer/core/client'
import type { Account } from '../accounts/accounts'
import { catalogueOf } from '../catalogue/catalogue'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { readCents } from '../money'
import type { State } from '../state'
import { keyOf, namesOf } from './combinations'
import { isInUse, wasCharged } from './history'
import { customersPage } from './partnerRoutes'
import { factorySite, type PriceItem, type PricePlan } from './partnerships'

const statusName = (status: number) => (status === 1 ? '启用' : '停用')

export function pricePlanRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/factory/price_plan/options', customersPage, ({ account }): FactoryPriceOptions => {
    const { services, categories, washMethods, serviceLevels } = catalogueOf(state, factorySite)
    return {
      factories: state.factories.filter(({ id }) => account.factories.includes(id)),
      service_items: services.map(({ id, service_name, service_code, category_id, status }) => ({
        id,
        service_name,
        service_code,
        category_id,
        status,
      })),
      service_categories: categories
        .flatMap(category => [category, ...category.children])
        .map(({ id, category_name }) => ({ id, category_name })),
      variants: services.flatMap(service =>
        service.variants.map(({ id, variant_name, status }) => ({
          id,
          service_item_id: service.id,
          variant_name,
          status,
        })),
      ),
      wash_methods: washMethods,
      service_levels: serviceLevels,
    }
  })

  admin.get('laundry/factory/price_plan', customersPage, ({ account, query }): PageResult<FactoryPricePlan> => {
    const found = state.pricePlans
      .filter(({ factory_id }) => factory_id === Number(query.factory_id) && account.factories.includes(factory_id))
      .filter(({ plan_name, plan_code }) => `${plan_name} ${plan_code}`.includes(query.keyword ?? ''))
      .reverse()
    const page = pageOf(found, query)
    return { ...page, data: page.data.map(shown) }
  })
  const shown = ({ items, ...plan }: PricePlan): FactoryPricePlan => ({
    ...plan,
    factory_name: state.factories.find(({ id }) => id === plan.factory_id)?.factory_name ?? '',
    item_count: items.length,
    status_name: statusName(plan.status),
  })

  admin.post('laundry/factory/price_plan', customersPage, ({ account, body }: Call<FactoryPricePlanInput>) => {
    check(account, body)
    const id = Math.max(0, ...state.pricePlans.map(one => one.id)) + 1
    const plan: PricePlan = { ...body, id, plan_code: `JC-PLAN-${id}`, items: [] }
    state.pricePlans.push(plan)
    keepOneDefault(plan)
    return { id }
  })
  admin.put('laundry/factory/price_plan/:id', customersPage, ({ account, id, body }: Call<FactoryPricePlanInput>) => {
    const plan = planOf(account, id)
    if (body.factory_id !== plan.factory_id) throw new Refusal('价格方案不能改到其他工厂')
    check(account, body, id)
    Object.assign(plan, body)
    keepOneDefault(plan)
  })
  admin.del('laundry/factory/price_plan/:id', customersPage, ({ account, id }) => {
    const plan = planOf(account, id)
    if (isInUse(state, plan)) throw new Refusal('该方案已绑定合作门店，不能删除')
    state.pricePlans = state.pricePlans.filter(one => one !== plan)
  })

  function check({ factories }: Account, plan: FactoryPricePlanInput, id = 0): void {
    if (!factories.includes(plan.factory_id)) throw new Refusal('没有该工厂的操作权限', 403)
    if (!plan.plan_name.trim()) throw new Refusal('请输入方案名称')
    if (plan.is_default && plan.status !== 1) throw new Refusal('默认方案必须启用')
    const isTaken = (one: PricePlan) =>
      one.id !== id && one.factory_id === plan.factory_id && one.plan_name === plan.plan_name
    if (state.pricePlans.some(isTaken)) throw new Refusal('已有同名的价格方案', 409)
  }
  function keepOneDefault(chosen: PricePlan): void {
    if (!chosen.is_default) return
    for (const plan of state.pricePlans) {
      if (plan.factory_id === chosen.factory_id && plan !== chosen) plan.is_default = 0
    }
  }
  function planOf({ factories }: Account, id: number): PricePlan {
    const plan = state.pricePlans.find(one => one.id === id)
    if (!plan || !factories.includes(plan.factory_id)) throw new Refusal('价格方案不存在或已删除', 404)
    return plan
  }

  admin.get('laundry/factory/price_plan/:id/item/matrix', customersPage, ({ account, id }) => {
    const catalogue = catalogueOf(state, factorySite)
    return {
      items: planOf(account, id).items.map((item): FactoryPriceItem => {
        const { service_name, service_code, variant_name, wash_method_name, service_level_name } = namesOf(
          catalogue,
          item,
        )
        const names = { service_name, service_code, variant_name, wash_method_name, service_level_name }
        return { ...item, ...names, status_name: statusName(item.status) }
      }),
    }
  })
  admin.post(
    'laundry/factory/price_plan/:id/item',
    customersPage,
    ({ account, id, body }: Call<FactoryPriceItemInput>) => {
      const plan = planOf(account, id)
      checkPrice(plan, body)
      plan.items.push({ ...body, id: nextId(plan) })
    },
  )
  admin.put(
    'laundry/factory/price_plan/:id/item/:itemId',
    customersPage,
    ({ account, id, params, body }: Call<FactoryPriceItemInput>) => {
      const plan = planOf(account, id)
      const item = itemOf(plan, Number(params.itemId))
      checkPrice(plan, body, item.id)
      Object.assign(item, body)
    },
  )
  admin.del('laundry/factory/price_plan/:id/item/:itemId', customersPage, ({ account, id, params }) => {
    const plan = planOf(account, id)
    const item = itemOf(plan, Number(params.itemId))
    if (wasCharged(state, item)) throw new Refusal('该价格已有加工历史，不能删除')
    plan.items = plan.items.filter(one => one !== item)
  })
  admin.post(
    'laundry/factory/price_plan/:id/item/copy',
    customersPage,
    ({ account, id, body }: Call<{ source_plan_id: number }>) => {
      const plan = planOf(account, id)
      const source = planOf(account, body.source_plan_id)
      if (source.factory_id !== plan.factory_id) throw new Refusal('只能复制同一工厂的方案')
      if (plan.items.length) throw new Refusal('仅空方案可以复制', 409)
      for (const item of source.items) plan.items.push({ ...item, id: nextId(plan) })
      return { copied_count: plan.items.length }
    },
  )

  function itemOf({ items }: PricePlan, id: number): PriceItem {
    const item = items.find(one => one.id === id)
    if (!item) throw new Refusal('价格不存在或已删除', 404)
    return item
  }
  function checkPrice({ items }: PricePlan, item: FactoryPriceItemInput, id = 0): void {
    const service = catalogueOf(state, factorySite).services.find(one => one.id === item.service_item_id)
    if (!service?.variants.some(variant => variant.id === item.variant_id)) throw new Refusal('服务项目或规格不存在')
    if (readCents(item.price) === null) throw new Refusal('结算价不正确')
    if (items.some(one => one.id !== id && keyOf(one) === keyOf(item))) throw new Refusal('该组合已有价格', 409)
  }
}

const nextId = ({ id, items }: PricePlan) => (items.at(-1)?.id ?? id * 100_000) + 1
