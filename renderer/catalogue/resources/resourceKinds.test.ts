import { expect, test } from 'vitest'
import type { WashResource } from '../../api/catalogue'
import { resourceComplaint, type ResourceForm, resourceForm, resourcePayload } from './resourceKinds'

const filled = (resource: WashResource, fields: Partial<ResourceForm>) => ({
  ...resourceForm(resource, null),
  name: '名称',
  ...fields,
})

test.each<{ resource: WashResource; fields: Partial<ResourceForm>; field?: string }>([
  { resource: 'wash_method', fields: { name: ' ' }, field: 'name' },
  { resource: 'wash_method', fields: { price_value: 'x', color_value: 'x' } },
  ...['5', '5.5', '5.50', '150'].map(price_value => ({ resource: 'extra' as const, fields: { price_value } })),
  ...['5.', '.5', '-1', '5.555', ''].map(price_value => ({
    resource: 'extra' as const,
    fields: { price_value },
    field: 'price_value',
  })),
  { resource: 'extra', fields: { price_type: 'percent', price_value: '100' } },
  { resource: 'extra', fields: { price_type: 'percent', price_value: '100.01' }, field: 'price_value' },
  { resource: 'attribute', fields: { color_value: '#12345' }, field: 'color_value' },
  { resource: 'attribute', fields: { color_value: '#12345', name: '多色' } },
  { resource: 'attribute', fields: { color_value: '#12345', attr_type: 'material' } },
])('$resource with $fields: $field', ({ resource, fields, field }) => {
  expect(resourceComplaint(resource, filled(resource, fields))?.field).toBe(field)
})

test.each<{ fields: Partial<ResourceForm>; color_value: string | null }>([
  { fields: { color_value: '#a1b2c3' }, color_value: '#A1B2C3' },
  { fields: { color_value: '' }, color_value: null },
  { fields: { color_value: '#A1B2C3', name: '多色' }, color_value: null },
  { fields: { color_value: '#A1B2C3', attr_type: 'material' }, color_value: null },
])('$fields is stored with the colour $color_value', ({ fields, color_value }) => {
  expect(resourcePayload('attribute', filled('attribute', fields)).color_value).toBe(color_value)
})
