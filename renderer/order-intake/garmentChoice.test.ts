import { expect, test } from 'vitest'
import type { AttributeType, GarmentAttribute } from '../api/catalogue'
import { emptyAttributeSelections } from './basket'
import { hasOriginalPrice, isSellable, minVariantPrice, processModeText, visibleServices } from './catalogue'
import {
  colorOptionStyle,
  dialogAttributeGroups,
  firstRule,
  ruleOptions,
  ruleWith,
  toggledAttribute,
} from './garmentChoice'
import { catalogue, coat, shirt } from './testShop'

const many = (type: AttributeType, count: number, from = 0): GarmentAttribute[] =>
  Array.from({ length: count }, (_, index) => ({
    id: from + index + 1,
    attr_type: type,
    attr_name: `${type}${index + 1}`,
  }))

const names = (
  attributes: GarmentAttribute[],
  selected: Partial<Record<AttributeType, number[]>>,
  expanded: AttributeType[] = [],
) =>
  dialogAttributeGroups(attributes, { ...emptyAttributeSelections(), ...selected }, new Set(expanded)).map(group => ({
    type: group.type,
    canExpand: group.canExpand,
    options: group.options.map(({ id }) => id),
  }))

test('attribute groups preview the first options and every chosen one', () => {
  const upTo = (last: number, first = 1) => Array.from({ length: last - first + 1 }, (_, index) => first + index)
  const colours = many('color', 20)
  expect(names(colours, {})).toEqual([{ type: 'color', canExpand: true, options: upTo(15) }])
  expect(names(colours, { color: [18] })[0]?.options).toEqual([...upTo(14), 18])
  expect(names(colours, {}, ['color'])[0]?.options).toEqual(upTo(20))

  const faults = [...many('defect', 6), ...many('stain', 6, 100)]
  expect(names(faults, {})).toEqual([{ type: 'defect', canExpand: true, options: [1, 2, 3, 4, 101, 102, 103, 104] }])
  expect(names(faults, { defect: [6], stain: [106] })[0]?.options).toEqual([1, 2, 3, 4, 6, 101, 102, 103, 106])
  expect(names(many('stain', 9), {})[0]).toMatchObject({ canExpand: true, options: upTo(8) })
  expect(names(many('material', 30), {})[0]).toMatchObject({ canExpand: false, options: upTo(30) })
})

test('a garment has one colour, but can have several defects', () => {
  const black = toggledAttribute(emptyAttributeSelections(), 'color', 1, false)
  expect(toggledAttribute(black, 'color', 2, false).color).toEqual([2])
  expect(toggledAttribute(black, 'color', 1, false).color).toEqual([])
  expect(toggledAttribute(toggledAttribute(black, 'stain', 5, true), 'stain', 6, true).stain).toEqual([5, 6])
})

test('a colour’s name is readable on its swatch', () => {
  const swatch = (color_value: string | null) =>
    colorOptionStyle({ id: 1, attr_type: 'color', attr_name: '', color_value })
  expect(swatch('#ffff00')).toEqual({ backgroundColor: '#ffff00', color: '#17253D' })
  expect(swatch('#000080')).toEqual({ backgroundColor: '#000080', color: '#FFFFFF' })
  expect(swatch('red')).toBeUndefined()
  expect(swatch(null)).toBeUndefined()
})

test('choosing a service level that lacks the wash method changes the method, too', () => {
  const cells = coat.variants[0]!.price_matrix
  const [fine, standard, dryFine] = cells
  expect(firstRule(coat.variants[0]!)).toBe(standard)
  expect(ruleWith(cells, standard!, 'service_level', 2)).toBe(dryFine)
  expect(ruleWith(cells, standard!, 'wash_method', 2)).toBe(fine)
  expect(ruleWith(cells, standard!, 'wash_method', 9)).toBeUndefined()
  expect(ruleOptions([{ ...fine!, wash_method_name: '' }, ...cells], 'wash_method', '默认洗护')).toEqual([
    { id: 2, name: '默认洗护' },
    { id: 1, name: '干洗' },
  ])
})

test('the catalogue shows the services of the chosen category that match the search', () => {
  const shown = (category: number, term = '') => visibleServices(catalogue, category, term).map(({ id }) => id)
  expect(shown(1)).toEqual([1, 2])
  expect(shown(12)).toEqual([2])
  expect(shown(1, '衬衫')).toEqual([1])
  expect(shown(0, '衬衫')).toEqual([1, 3])
  expect(shown(99)).toEqual([])
})

test('a product card shows the lowest price and where the garment is washed', () => {
  expect(minVariantPrice(coat)).toBe('40.00')
  expect(isSellable(coat)).toBe(true)
  expect(isSellable(catalogue.services[2]!)).toBe(false)
  expect([processModeText(coat), processModeText(shirt)]).toEqual(['工厂加工', '门店加工'])
  expect(hasOriginalPrice(coat.variants[0]!.default_price!)).toBe(true)
  expect(hasOriginalPrice({ ...shirt.default_price!, original_price: '10.05' })).toBe(false)
})
