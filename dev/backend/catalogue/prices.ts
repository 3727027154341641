import type { PriceOptions, PriceRule, VariantPrice, VariantPriceBatch } from '../../../renderer/api/catalogue'
import type { Account } from '../accounts/accounts'
import { type Call, mayUse, pageOf, Refusal, type Routes } from '../frame'
import { cents, readCents, yuan } from '../money'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import {
  type Catalogue,
  catalogueOf,
  inOrder,
  isSamePlan,
  type Price,
  rulesInEffect,
  type Service,
  type Variant,
} from './catalogue'
import { categoryTree } from './categories'
import { found, nextId } from './upkeep'

export function priceRoutes({ admin }: Routes, state: State) {
  const storesOf = (account: Account) => state.stores.filter(({ id, status }) => account.stores[id] && status === 1)

  function refuseOthersScope(account: Account, storeId: number): void {
    if (storeId) storeOf(state, account, storeId)
    else if (!account.is_admin) throw new Refusal('当前账号不能维护商户统一价', 403)
  }

  admin.get('laundry/service/price/options', 'laundry_service_price_list', ({ account }): PriceOptions => {
    const { categories, services, washMethods, serviceLevels } = catalogueOf(state, account.site_id)
    const sorted = inOrder(services)
    return {
      stores: storesOf(account).map(({ id, store_name }) => ({ id, store_name })),
      categories: categoryTree(categories),
      service_items: sorted.map(({ id, category_id, service_name, service_code, status }) => ({
        id,
        category_id,
        service_name,
        service_code,
        status,
      })),
      variants: sorted.flatMap(({ id: service_item_id, variants }) =>
        variants.map(({ id, variant_name, status }) => ({ id, service_item_id, variant_name, status })),
      ),
      wash_methods: inOrder(washMethods),
      service_levels: inOrder(serviceLevels),
      can_manage_site_default: account.is_admin,
    }
  })

  admin.get('laundry/service/price', 'laundry_service_price_list', ({ account, query }) => {
    const catalogue = catalogueOf(state, account.site_id)
    const service = found(catalogue.services, Number(query.service_item_id), '服务项目')
    const effectiveStore = Number(query.effective_store_id) || 0
    const own = new Set([0, ...storesOf(account).map(({ id }) => id)])
    const rows = service.variants.flatMap(variant =>
      (effectiveStore ? rulesInEffect(variant, effectiveStore) : variant.prices)
        .filter(({ store_id }) => own.has(store_id))
        .filter(({ store_id }) => effectiveStore || !query.store_id || store_id === Number(query.store_id))
        .filter(({ status }) => !query.status || status === Number(query.status))
        .map(rule => shownRule(catalogue, service, variant, rule, effectiveStore)),
    )
    return pageOf(rows, query)
  })

  const shownRule = (
    { washMethods, serviceLevels }: Catalogue,
    service: Service,
    variant: Variant,
    rule: Price,
    effectiveStore: number,
  ): PriceRule => ({
    ...rule,
    store_name: state.stores.find(({ id }) => id === rule.store_id)?.store_name ?? '',
    service_item_id: service.id,
    service_name: service.service_name,
    variant_id: variant.id,
    variant_name: variant.variant_name,
    wash_method_name: washMethods.find(({ id }) => id === rule.wash_method_id)?.method_name ?? '',
    service_level_name: serviceLevels.find(({ id }) => id === rule.service_level_id)?.level_name ?? '',
    is_inherited: effectiveStore && !rule.store_id ? 1 : 0,
    effective_store_id: effectiveStore,
  })

  /** Saves a batch of prices. Everything is checked before anything is written. */
  function savePrices(account: Account, batch: VariantPriceBatch): void {
    refuseOthersScope(account, batch.store_id)
    const catalogue = catalogueOf(state, account.site_id)
    const service = found(catalogue.services, batch.service_item_id, '服务项目')
    const plan = [
      found(catalogue.washMethods, batch.wash_method_id, '洗护方式'),
      found(catalogue.serviceLevels, batch.service_level_id, '服务等级'),
    ]
    if (plan.some(({ status }) => status !== 1)) throw new Refusal('洗护方式或服务等级已停用')
    if (batch.enable_store_variants && !mayUse(account, 'laundry_store_service_edit')) {
      throw new Refusal('当前账号无门店可售配置权限', 403)
    }
    if (!batch.variants.length || new Set(batch.variants.map(one => one.variant_id)).size < batch.variants.length) {
      throw new Refusal('请至少选择一个规格，且每个规格只保存一次')
    }
    const priced = batch.variants.map(row => ({
      row: checked(row),
      variant: found(service.variants, row.variant_id, '规格'),
    }))

    for (const { row, variant } of priced) {
      const ofScope = variant.prices.filter(({ store_id }) => store_id === batch.store_id)
      if (row.is_default) for (const other of ofScope) other.is_default = 0
      const known = ofScope.find(one => isSamePlan(one, batch))
      if (known) Object.assign(known, row)
      else {
        const { store_id, wash_method_id, service_level_id } = batch
        variant.prices.push({ ...row, id: nextId(catalogue), store_id, wash_method_id, service_level_id })
      }
      const isSold = variant.stores.includes(batch.store_id)
      if (batch.store_id && batch.enable_store_variants && row.status && !isSold) variant.stores.push(batch.store_id)
    }
  }

  admin.post('laundry/service/price', 'laundry_service_price_add', ({ account, body }: Call<VariantPriceBatch>) =>
    savePrices(account, body),
  )
  admin.put(
    'laundry/service/price/:id',
    'laundry_service_price_edit',
    ({ account, id, body }: Call<VariantPriceBatch>) => {
      ruleOf(catalogueOf(state, account.site_id), id)
      savePrices(account, body)
    },
  )
  admin.del('laundry/service/price/:id', 'laundry_service_price_delete', ({ account, id }) => {
    const { rule, variant } = ruleOf(catalogueOf(state, account.site_id), id)
    refuseOthersScope(account, rule.store_id)
    variant.prices = variant.prices.filter(one => one !== rule)
  })
}

function ruleOf({ services }: Catalogue, id: number) {
  for (const variant of services.flatMap(({ variants }) => variants)) {
    const rule = variant.prices.find(one => one.id === id)
    if (rule) return { rule, variant }
  }
  throw new Refusal('价格规则不存在或已删除', 404)
}

function checked({ price, original_price, allow_member_discount, is_default, status }: VariantPrice) {
  const amounts = [price, ...(original_price === null ? [] : [original_price])]
  if (amounts.some(amount => readCents(amount) === null)) throw new Refusal('请输入最多两位小数的非负金额')
  return {
    price: yuan(cents(price)),
    original_price: original_price === null ? null : yuan(cents(original_price)),
    allow_member_discount,
    // A disabled price can't be the default.
    is_default: status ? is_default : 0,
    status,
  }
}
