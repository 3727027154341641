import type {
  ExtraRelation,
  ExtraRelationOptions,
  WashResource,
  WashResourceRow,
  WashResourceWrite,
} from '../../../renderer/api/catalogue'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import type { Garment } from '../orders/orders'
import type { State } from '../state'
import { type Catalogue, catalogueOf, inOrder, type Price } from './catalogue'
import { categoryTree } from './categories'
import { found, freeName, isOrdered, nextId } from './upkeep'

interface Kind {
  what: string
  /** Permissions to add, edit and delete. */
  keys: [string, string, string]
  name: 'method_name' | 'level_name' | 'extra_name' | 'attr_name'
  rowsOf: (catalogue: Catalogue) => WashResourceRow[]
  isPriced?: (price: Price, id: number) => boolean
  isOf: (garment: Garment, row: WashResourceRow) => boolean
}

const kinds: Record<WashResource, Kind> = {
  wash_method: {
    what: '洗护方式',
    keys: ['laundry_wash_method_add', 'laundry_wash_method_edit', 'laundry_wash_method_delete'],
    name: 'method_name',
    rowsOf: ({ washMethods }) => washMethods,
    isPriced: ({ wash_method_id }, id) => wash_method_id === id,
    isOf: ({ wash_method_id }, { id }) => wash_method_id === id,
  },
  service_level: {
    what: '服务等级',
    keys: ['laundry_service_level_add', 'laundry_service_level_edit', 'laundry_service_level_delete'],
    name: 'level_name',
    rowsOf: ({ serviceLevels }) => serviceLevels,
    isPriced: ({ service_level_id }, id) => service_level_id === id,
    isOf: ({ service_level_id }, { id }) => service_level_id === id,
  },
  extra: {
    what: '附加服务',
    keys: ['laundry_service_extra_add', 'laundry_service_extra_edit', 'laundry_service_extra_delete'],
    name: 'extra_name',
    rowsOf: ({ extras }) => extras,
    isOf: ({ extra_ids }, { id }) => extra_ids.includes(id),
  },
  attribute: {
    what: '衣物属性',
    keys: ['laundry_attribute_add', 'laundry_attribute_edit', 'laundry_attribute_delete'],
    name: 'attr_name',
    rowsOf: ({ attributes }) => attributes,
    isOf: ({ color, material, defect_snapshot, care_snapshot }, { id, attr_type, attr_name = '' }) =>
      attr_type === 'color' || attr_type === 'material'
        ? (attr_type === 'color' ? color : material).split('、').includes(attr_name)
        : [defect_snapshot, care_snapshot].some(noted =>
            Object.values(noted ?? {}).some(attributes => attributes.some(one => one.id === id)),
          ),
  },
}

export function washResourceRoutes({ admin }: Routes, state: State) {
  for (const [resource, { what, keys, name, rowsOf, isPriced, isOf }] of Object.entries(kinds)) {
    const isInPrices = ({ services }: Catalogue, id: number) =>
      services.some(({ variants }) => variants.some(({ prices }) => prices.some(price => isPriced?.(price, id))))
    const siblings = (rows: WashResourceRow[], { attr_type }: WashResourceWrite, id = 0) =>
      rows.filter(row => row.id !== id && row.attr_type === attr_type).map(row => row[name] ?? '')

    // Only the extras have a right of their own for reading.
    const readers = resource === 'extra' ? ['laundry_service_extra_list'] : keys
    const [add, edit, remove] = keys
    admin.get(`laundry/service/${resource}`, readers, ({ account, query }) =>
      pageOf(
        inOrder(rowsOf(catalogueOf(state, account.site_id)))
          .filter(row => (row[name] ?? '').includes(query.keyword ?? ''))
          .filter(({ status }) => !query.status || status === Number(query.status))
          .filter(({ attr_type }) => !query.attr_type || attr_type === query.attr_type),
        query,
      ),
    )
    admin.post(`laundry/service/${resource}`, add, ({ account, body }: Call<WashResourceWrite>) => {
      const catalogue = catalogueOf(state, account.site_id)
      const rows = rowsOf(catalogue)
      const row = { ...body, [name]: freeName(body[name], siblings(rows, body)), id: nextId(catalogue) }
      rows.push(resource === 'extra' ? Object.assign(row, { relations: [] }) : row)
    })
    admin.put(`laundry/service/${resource}/:id`, edit, ({ account, id, body }: Call<WashResourceWrite>) => {
      const catalogue = catalogueOf(state, account.site_id)
      const rows = rowsOf(catalogue)
      const row = found(rows, id, what)
      if (!body.status && isInPrices(catalogue, id)) throw new Refusal(`${what}已用于服务价格，不能停用`)
      Object.assign(row, body, { [name]: freeName(body[name], siblings(rows, body, id)) })
    })
    admin.del(`laundry/service/${resource}/:id`, remove, ({ account, id }) => {
      const catalogue = catalogueOf(state, account.site_id)
      const rows = rowsOf(catalogue)
      const row = found(rows, id, what)
      if (isInPrices(catalogue, id) || isOrdered(state, account.site_id, garment => isOf(garment, row))) {
        throw new Refusal(`${what}已被价格或订单引用，不能删除`)
      }
      rows.splice(rows.indexOf(row), 1)
    })
  }

  admin.get('laundry/service/extra/options', 'laundry_service_extra_edit', ({ account }): ExtraRelationOptions => {
    const { categories, services } = catalogueOf(state, account.site_id)
    const service_items = inOrder(services).map(({ id, service_name }) => ({ id, service_name }))
    return { categories: categoryTree(categories), service_items }
  })
  admin.get(
    'laundry/service/extra/:id/relation',
    'laundry_service_extra_edit',
    ({ account, id }) => found(catalogueOf(state, account.site_id).extras, id, '附加服务').relations,
  )
  admin.put(
    'laundry/service/extra/:id/relation',
    'laundry_service_extra_edit',
    ({ account, id, body }: Call<{ relations: ExtraRelation[] }>) => {
      found(catalogueOf(state, account.site_id).extras, id, '附加服务').relations = body.relations
    },
  )
}
