import type {
  BatchFactoryResult,
  ServiceItemOptions,
  ServiceItemWrite,
  ServiceVariant,
} from '../../../renderer/api/catalogue'
import type { Account } from '../accounts/accounts'
import { type Call, mayUse, pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { type Catalogue, catalogueOf, inOrder, pathTo, type Service } from './catalogue'
import { serviceCode } from './catalogueSeed'
import { categoryTree } from './categories'
import { found, freeName, isOrdered, nextId } from './upkeep'

interface VariantChange {
  append_variant: string
  enable_store_id: number
  rename_variant: { id: number; variant_name: string }
  remove_variant_id: number
  remove_variant_config: number
}

const fixedModes = [
  { value: 'LOCAL', label: '门店加工' },
  { value: 'FACTORY', label: '工厂代洗' },
]
const choices = {
  unit_types: [
    { value: 'piece', label: '件' },
    { value: 'pair', label: '双' },
    { value: 'set', label: '套' },
    { value: 'kg', label: '千克' },
    { value: 'sqm', label: '平方米' },
  ],
  process_modes: [...fixedModes, { value: 'OPTIONAL', label: '开单时选择' }],
  default_process_modes: fixedModes,
  duration_units: [
    { value: 'HOUR', label: '小时' },
    { value: 'DAY', label: '天' },
  ],
}

export function serviceItemRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/service/item/options', 'laundry_service_item_list', ({ account }): ServiceItemOptions => {
    const { categories, services } = catalogueOf(state, account.site_id)
    const counts: Record<string, number> = {}
    for (const { category_id } of services) {
      for (const id of pathTo(categories, category_id)) counts[id] = (counts[id] ?? 0) + 1
    }
    return {
      categories: categoryTree(categories),
      service_item_total: services.length,
      service_item_counts: counts,
      ...choices,
    }
  })
  admin.get('laundry/service/item', 'laundry_service_item_list', ({ account, query }) => {
    const { categories, services } = catalogueOf(state, account.site_id)
    const category = Number(query.category_id) || 0
    const rows = inOrder(services)
      .filter(({ category_id }) => !category || pathTo(categories, category_id).includes(category))
      .filter(({ service_name, short_name, service_code }) =>
        `${service_name} ${short_name} ${service_code}`.includes(query.keyword ?? ''),
      )
    const page = pageOf(rows, query)
    return { ...page, data: page.data.map(shownItem) }
  })
  admin.get('laundry/service/item/:id', 'laundry_service_item_list', ({ account, id }) =>
    shownItem(found(catalogueOf(state, account.site_id).services, id, '服务项目')),
  )
  admin.post('laundry/service/item', 'laundry_service_item_add', ({ account, body }: Call<ServiceItemWrite>) => {
    const catalogue = catalogueOf(state, account.site_id)
    const written = checked(catalogue, body)
    const id = nextId(catalogue)
    // Factories have no screen for adding variants, so their services get one at once.
    const isFactory = state.sites.some(site => site.site_id === account.site_id && site.package_type === 'FACTORY')
    const variants = isFactory ? [{ id: id + 1, variant_name: '普通', status: 1, stores: [], prices: [] }] : []
    catalogue.services.push({ ...written, id, service_code: serviceCode(id), variants })
  })
  admin.put(
    'laundry/service/item/:id',
    'laundry_service_item_edit',
    ({ account, id, body }: Call<Partial<ServiceItemWrite & VariantChange>>) => {
      const catalogue = catalogueOf(state, account.site_id)
      const service = found(catalogue.services, id, '服务项目')
      const changed = changeVariants(state, account, service, body)
      if (!changed) Object.assign(service, checked(catalogue, body as ServiceItemWrite, id))
      // The answer is only read after a change of variants.
      return changed as ServiceVariant
    },
  )
  admin.put(
    'laundry/service/item/batch-factory',
    'laundry_service_item_batch_factory',
    ({ account, body }: Call<{ scope: 'ALL' | 'SELECTED'; ids: number[] }>): BatchFactoryResult => {
      const chosen = catalogueOf(state, account.site_id).services.filter(
        ({ id, process_mode, default_process_mode }) =>
          (body.scope === 'ALL' || body.ids.includes(id)) &&
          (process_mode !== 'FACTORY' || default_process_mode !== 'FACTORY'),
      )
      for (const service of chosen) service.process_mode = service.default_process_mode = 'FACTORY'
      return { updated_count: chosen.length }
    },
  )
  admin.del('laundry/service/item/:id', 'laundry_service_item_delete', ({ account, id }) => {
    const { services, extras } = catalogueOf(state, account.site_id)
    const service = found(services, id, '服务项目')
    const isUsed =
      service.variants.some(({ prices, stores }) => prices.length || stores.length) ||
      extras.some(({ relations }) => relations.some(one => one.target_type === 'service' && one.target_id === id)) ||
      isOrdered(state, account.site_id, ({ service_item_id }) => service_item_id === id)
    if (isUsed) throw new Refusal('服务项目已被门店、价格或订单引用，不能删除')
    services.splice(services.indexOf(service), 1)
  })
}

const shownItem = (service: Service) => ({ ...service, variants: undefined })

function checked({ categories, services }: Catalogue, body: ServiceItemWrite, id = 0): ServiceItemWrite {
  if (!pathTo(categories, body.category_id).length) throw new Refusal('请选择所属分类')
  const siblings = services.filter(one => one.category_id === body.category_id && one.id !== id)
  return {
    ...body,
    service_name: freeName(
      body.service_name,
      siblings.map(({ service_name }) => service_name),
    ),
  }
}

/** Changes a variant and returns it; undefined if the request is about the service itself. */
function changeVariants(
  state: State,
  account: Account,
  service: Service,
  { append_variant, enable_store_id, rename_variant, remove_variant_id }: Partial<VariantChange>,
): ServiceVariant | undefined {
  const { variants } = service
  const shown = ({ id, variant_name, status }: Omit<ServiceVariant, 'service_item_id'>) => ({
    id,
    service_item_id: service.id,
    variant_name,
    status,
  })
  const free = (name: string, id = 0) =>
    freeName(
      name,
      variants.filter(one => one.id !== id).map(({ variant_name }) => variant_name),
    )

  if (append_variant !== undefined) {
    if (enable_store_id) {
      storeOf(state, account, enable_store_id)
      if (!mayUse(account, 'laundry_store_service_edit')) throw new Refusal('当前账号无门店可售配置权限', 403)
    }
    const added = {
      id: nextId(catalogueOf(state, account.site_id)),
      variant_name: free(append_variant),
      status: 1,
      stores: enable_store_id ? [enable_store_id] : [],
      prices: [],
    }
    variants.push(added)
    return shown(added)
  }
  if (rename_variant) {
    const variant = found(variants, rename_variant.id, '规格')
    variant.variant_name = free(rename_variant.variant_name, variant.id)
    return shown(variant)
  }
  if (remove_variant_id === undefined) return undefined
  const variant = found(variants, remove_variant_id, '规格')
  if (variant.status === 1 && variants.filter(({ status }) => status === 1).length === 1) {
    throw new Refusal('至少保留一个启用的规格')
  }
  if (isOrdered(state, account.site_id, ({ variant_id }) => variant_id === variant.id)) {
    throw new Refusal('该规格已有订单记录，不能删除')
  }
  variants.splice(variants.indexOf(variant), 1)
  return shown(variant)
}
