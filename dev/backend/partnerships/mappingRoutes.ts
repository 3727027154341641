import type {
  ClientCombination,
  ClientServiceRule,
  FactoryMappingInput,
  FactoryMappingItem,
  FactoryMappingOptions,
  FactoryServiceMapping,
  OfferedPrice,
} from '../../../renderer/api/partnerships'
import type { PageResult } from '../../../renderer/core/client'
import type { Account } from '../accounts/accounts'
import { catalogueOf } from '../catalogue/catalogue'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'
import { combinations, keyOf, namesOf } from './combinations'
import { hasWashed } from './history'
import { customersPage } from './partnerRoutes'
import {
  factorySite,
  offeredPrices,
  type Partnership,
  partnershipOf,
  partnershipStatus,
  priceOf,
  type ServiceMapping,
  soldAs,
} from './partnerships'

export function mappingRoutes({ admin }: Routes, state: State) {
  const partnershipFor = ({ factories }: Account, id: number) => {
    const partnership = partnershipOf(state, id)
    if (!partnership || !factories.includes(partnership.factory_id)) throw new Refusal('合作关系不存在或无权查看', 404)
    return partnership
  }
  const activeFor = (account: Account, id: number) => {
    const partnership = partnershipFor(account, id)
    if (partnershipStatus(partnership) !== 'ACTIVE') throw new Refusal('该合作关系当前未生效，不能维护映射')
    return partnership
  }

  admin.get(
    'laundry/factory/partner/:id/mapping',
    customersPage,
    ({ account, id, query }): PageResult<FactoryServiceMapping> => {
      const partnership = partnershipFor(account, id)
      const page = pageOf(partnership.mappings, query)
      return { ...page, data: page.data.map(mapping => shown(partnership, mapping)) }
    },
  )
  function shown(partnership: Partnership, mapping: ServiceMapping): FactoryServiceMapping {
    const plan = state.pricePlans.find(({ id }) => id === partnership.price_plan_id)
    const item = plan?.items.find(({ id }) => id === mapping.price_plan_item_id)
    const names = item && namesOf(catalogueOf(state, factorySite), item)
    return {
      ...mapping,
      ...clientNames(state, partnership, mapping),
      factory_service_name: names?.service_name ?? '',
      factory_variant_name: names?.variant_name ?? '',
      factory_wash_method_name: names?.wash_method_name ?? '',
      factory_service_level_name: names?.service_level_name ?? '',
      settlement_price: priceOf(state, partnership, mapping)?.price ?? null,
    }
  }

  admin.get('laundry/factory/partner/:id/mapping/options', customersPage, ({ account, id }): FactoryMappingOptions => {
    const partnership = partnershipFor(account, id)
    const factory_items = offeredPrices(state, partnership.price_plan_id).map((item): OfferedPrice => {
      const { service_name, variant_name, wash_method_name, service_level_name } = namesOf(
        catalogueOf(state, factorySite),
        item,
      )
      const { id: price_plan_item_id, price } = item
      return { price_plan_item_id, price, service_name, variant_name, wash_method_name, service_level_name }
    })
    return { client_rules: rulesOf(partnership, factory_items), factory_items }
  })
  function rulesOf(partnership: Partnership, offered: OfferedPrice[]): ClientServiceRule[] {
    const mapped = new Set(partnership.mappings.map(mapping => keyOf(soldAs(mapping))))
    const byName = new Map<string, OfferedPrice[]>()
    for (const price of offered) {
      const name = `${price.service_name} ${price.variant_name}`
      byName.set(name, [...(byName.get(name) ?? []), price])
    }
    const catalogue = catalogueOf(state, partnership.client_site_id)
    return combinations(catalogue, partnership.client_store_id).map(sold => {
      const ids = {
        client_service_item_id: sold.service_item_id,
        client_variant_id: sold.variant_id,
        client_wash_method_id: sold.wash_method_id,
        client_service_level_id: sold.service_level_id,
      }
      const names = clientNames(state, partnership, ids)
      const fitting = (byName.get(`${names.client_service_name} ${names.client_variant_name}`) ?? []).filter(
        price =>
          ['不区分', names.client_wash_method_name].includes(price.wash_method_name) &&
          ['不区分', names.client_service_level_name].includes(price.service_level_name),
      )
      const rule_key = keyOf(sold)
      return {
        rule_key,
        ...ids,
        ...names,
        is_mapped: mapped.has(rule_key) ? 1 : 0,
        suggested_price_plan_item_id: fitting.length === 1 ? fitting[0]?.price_plan_item_id : 0,
        suggestion_reason:
          fitting.length === 1
            ? '唯一相符的价格项'
            : fitting.length
              ? `有 ${fitting.length} 个相符的价格项，请人工选择`
              : '没有名称相符的价格项，请人工选择',
      }
    })
  }

  admin.post(
    'laundry/factory/partner/:id/mapping',
    customersPage,
    ({ account, id, body }: Call<FactoryMappingInput | { items: FactoryMappingItem[] }>) => {
      const partnership = activeFor(account, id)
      const { mappings } = partnership
      const isMapped = (item: FactoryMappingItem) =>
        mappings.some(mapping => keyOf(soldAs(mapping)) === keyOf(soldAs(item)))
      const add = (mapping: FactoryMappingInput) =>
        mappings.push({ ...mapping, id: Math.max(partnership.id * 100_000, ...mappings.map(one => one.id)) + 1 })

      if (!('items' in body)) {
        check(partnership, body)
        if (isMapped(body)) throw new Refusal('该门店服务组合已有映射', 409)
        add(body)
        return { created_count: 1, skipped_count: 0 }
      }
      const { items } = body
      for (const item of items) check(partnership, { ...item, status: 1 })
      const created = items.filter(item => {
        if (isMapped(item)) return false
        add({ ...item, status: 1, remark: '' })
        return true
      })
      return { created_count: created.length, skipped_count: items.length - created.length }
    },
  )
  function check(partnership: Partnership, mapping: FactoryMappingItem & { status: number }): void {
    const { client_service_name } = clientNames(state, partnership, mapping)
    if (!client_service_name) throw new Refusal('门店服务组合不存在')
    if (mapping.status !== 1) return
    const offered = offeredPrices(state, partnership.price_plan_id)
    if (!offered.some(({ id }) => id === mapping.price_plan_item_id)) {
      throw new Refusal(`“${client_service_name}”的工厂价格项已停用或不存在，请重新选择`)
    }
  }

  const mappingOf = ({ mappings }: Partnership, id: number) => {
    const mapping = mappings.find(one => one.id === id)
    if (!mapping) throw new Refusal('映射不存在或已删除', 404)
    return mapping
  }
  admin.put(
    'laundry/factory/partner/:id/mapping/:mappingId',
    customersPage,
    ({ account, id, params, body }: Call<FactoryMappingInput>) => {
      const partnership = activeFor(account, id)
      const mapping = mappingOf(partnership, Number(params.mappingId))
      check(partnership, body)
      Object.assign(mapping, body)
    },
  )
  admin.del('laundry/factory/partner/:id/mapping/:mappingId', customersPage, ({ account, id, params }) => {
    const partnership = activeFor(account, id)
    const mapping = mappingOf(partnership, Number(params.mappingId))
    if (hasWashed(state, partnership, mapping)) throw new Refusal('该映射已有加工记录，请改为停用')
    partnership.mappings = partnership.mappings.filter(one => one !== mapping)
  })
}

function clientNames(state: State, { client_site_id }: Partnership, sold: ClientCombination) {
  const names = namesOf(catalogueOf(state, client_site_id), soldAs(sold))
  return {
    client_service_name: names.service_name,
    client_variant_name: names.variant_name,
    client_wash_method_name: names.wash_method_name,
    client_service_level_name: names.service_level_name,
  }
}
