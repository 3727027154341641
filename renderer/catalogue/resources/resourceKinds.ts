import type { AttributeType, WashResource, WashResourceRow, WashResourceWrite } from '../../api/catalogue'

export interface ResourceKind {
  label: string
  nameField: 'method_name' | 'level_name' | 'extra_name' | 'attr_name'
  nameLabel: string
  keys: Record<'add' | 'edit' | 'delete', string>
  heading: string
  placeholder: string
  note: string
}

/** Four kinds of records, kept alike: one list and one editor serve them all. */
export const resourceKinds: Record<WashResource, ResourceKind> = {
  wash_method: {
    label: '洗护方式',
    nameField: 'method_name',
    nameLabel: '方式名称',
    keys: { add: 'laundry_wash_method_add', edit: 'laundry_wash_method_edit', delete: 'laundry_wash_method_delete' },
    heading: '维护水洗、干洗、湿洗、手洗等洗护方式。',
    placeholder: '例如：水洗、干洗、湿洗、手洗',
    note: '已被服务项目、价格、订单或工厂业务引用的洗护方式，停用或删除时可能被服务端拒绝。',
  },
  service_level: {
    label: '服务等级',
    nameField: 'level_name',
    nameLabel: '等级名称',
    keys: {
      add: 'laundry_service_level_add',
      edit: 'laundry_service_level_edit',
      delete: 'laundry_service_level_delete',
    },
    heading: '维护普洗、精洗、奢护等服务等级；加急请在附加服务中维护。',
    placeholder: '例如：普洗、精洗、奢护',
    note: '“加急”属于附加服务；已被价格或订单引用的服务等级，停用或删除时可能被服务端拒绝。',
  },
  extra: {
    label: '附加服务',
    nameField: 'extra_name',
    nameLabel: '服务名称',
    keys: {
      add: 'laundry_service_extra_add',
      edit: 'laundry_service_extra_edit',
      delete: 'laundry_service_extra_delete',
    },
    heading: '维护加急、去渍、防水护理等附加服务；未设置适用范围时默认全部服务项目可用。',
    placeholder: '例如：加急、去渍、防水护理',
    note: '未设置适用范围时，默认适用于全部服务项目；已有订单使用记录时不能删除。',
  },
  attribute: {
    label: '衣物属性',
    nameField: 'attr_name',
    nameLabel: '属性名称',
    keys: { add: 'laundry_attribute_add', edit: 'laundry_attribute_edit', delete: 'laundry_attribute_delete' },
    heading: '维护当前 Site 的颜色、材质、瑕疵、污渍类型、洗护要求和附件。',
    placeholder: '请输入衣物属性名称',
    note: '已被业务引用的衣物属性，停用或删除时可能被服务端拒绝。',
  },
}

export const attrTypes: { key: AttributeType; label: string }[] = [
  { key: 'color', label: '颜色' },
  { key: 'material', label: '材质' },
  { key: 'defect', label: '瑕疵' },
  { key: 'stain', label: '污渍类型' },
  { key: 'care', label: '洗护要求' },
  { key: 'annex', label: '附件' },
]

/** Name of the attribute for garments of several colours; it has no colour value. */
export const manyColours = '多色'
export const isColour = (value: string | null | undefined): value is string => /^#[0-9a-f]{6}$/i.test(value ?? '')

export interface ResourceForm {
  name: string
  description: string
  sort: number
  status: number
  attr_type: AttributeType
  color_value: string
  price_type: 'fixed' | 'percent'
  price_value: string
}

/** The fields of the given record, or of a new one. */
export const resourceForm = (
  resource: WashResource,
  row: WashResourceRow | null,
  attrType: AttributeType = 'color',
): ResourceForm => ({
  name: row ? row[resourceKinds[resource].nameField] || '—' : '',
  description: row?.description ?? '',
  sort: row?.sort ?? 0,
  status: row?.status ?? 1,
  attr_type: row ? (row.attr_type ?? 'color') : attrType,
  color_value: row?.color_value ?? '',
  price_type: row?.price_type ?? 'fixed',
  price_value: Number(row?.price_value) ? String(row?.price_value) : '0.00',
})

/** The first thing that must be corrected before saving, with its field. */
export function resourceComplaint(resource: WashResource, form: ResourceForm) {
  const name = form.name.trim()
  const colour = form.color_value.trim()
  const price = form.price_value.trim()
  if (!name) return { field: 'name', text: `请输入${resourceKinds[resource].label}名称` }
  if (resource === 'attribute' && form.attr_type === 'color' && name !== manyColours && colour && !isColour(colour)) {
    return { field: 'color_value', text: '颜色值必须是 #RRGGBB 格式' }
  }
  const isPrice = /^\d+(\.\d{1,2})?$/.test(price) && !(form.price_type === 'percent' && Number(price) > 100)
  if (resource === 'extra' && !isPrice) return { field: 'price_value', text: '请输入有效的价格值，百分比不能超过 100' }
  return undefined
}

export function resourcePayload(resource: WashResource, form: ResourceForm): WashResourceWrite {
  const { description, sort, status, attr_type, price_type } = form
  const name = form.name.trim()
  const colour = form.color_value.trim()
  const hasColour = attr_type === 'color' && name !== manyColours && isColour(colour)
  return {
    [resourceKinds[resource].nameField]: name,
    description,
    sort,
    status,
    ...(resource === 'attribute' && { attr_type, color_value: hasColour ? colour.toUpperCase() : null }),
    ...(resource === 'extra' && { price_type, price_value: form.price_value.trim() }),
  }
}
