import type { AttributeType, CatalogExtra, CatalogPriceRule, CatalogVariant, GarmentAttribute } from '../api/catalogue'
import type { AttributeSelections } from './basket'

export type Dimension = 'service_level' | 'wash_method'

export const firstRule = ({ price_matrix }: CatalogVariant) =>
  price_matrix.find(({ is_default }) => is_default === 1) ?? price_matrix[0]

type RuleChoice = Pick<CatalogPriceRule, 'wash_method_id' | 'service_level_id'>

export const sameRule = (rule: RuleChoice) => (cell: CatalogPriceRule) =>
  cell.wash_method_id === rule.wash_method_id && cell.service_level_id === rule.service_level_id

/** The levels or methods in a variant's price matrix, each under the name that its first cell gives. */
export function ruleOptions(cells: readonly CatalogPriceRule[], dimension: Dimension, fallback: string) {
  const options = new Map<number, string>()
  for (const cell of cells) {
    const id = cell[`${dimension}_id`]
    if (!options.has(id)) options.set(id, cell[`${dimension}_name`] || fallback)
  }
  return [...options].map(([id, name]) => ({ id, name }))
}

/** The cell with the new level that keeps the method, or the other way round; or else the first with the new one. */
export function ruleWith(
  cells: readonly CatalogPriceRule[],
  present: CatalogPriceRule,
  dimension: Dimension,
  id: number,
) {
  const other = dimension === 'service_level' ? 'wash_method_id' : 'service_level_id'
  const chosen = cells.filter(cell => cell[`${dimension}_id`] === id)
  return chosen.find(cell => cell[other] === present[other]) ?? chosen[0]
}

interface AttributeGroupDefinition {
  type: Exclude<AttributeType, 'stain'>
  label: string
  multiple: boolean
  previewLimit?: number
}

/** Stains are shown among the defects. */
const attributeDefinitions: AttributeGroupDefinition[] = [
  { type: 'color', label: '颜色', multiple: false, previewLimit: 15 },
  { type: 'material', label: '材质', multiple: false },
  { type: 'defect', label: '瑕疵', multiple: true, previewLimit: 8 },
  { type: 'care', label: '洗护要求', multiple: true },
  { type: 'annex', label: '附件', multiple: true },
]

export interface AttributeGroup extends AttributeGroupDefinition {
  options: GarmentAttribute[]
  canExpand: boolean
  expanded: boolean
}

/** The groups as the drawer shows them. Those without options are left out. */
export function dialogAttributeGroups(
  attributes: readonly GarmentAttribute[],
  selections: AttributeSelections,
  expandedGroups: ReadonlySet<AttributeType>,
): AttributeGroup[] {
  return attributeDefinitions.flatMap(definition => {
    const expanded = expandedGroups.has(definition.type)
    const types: AttributeType[] = definition.type === 'defect' ? ['defect', 'stain'] : [definition.type]
    const lists = types
      .map(type => attributes.filter(({ attr_type }) => attr_type === type))
      .filter(list => list.length > 0)
    const limit = definition.previewLimit ? Math.floor(definition.previewLimit / lists.length) : Infinity
    const options = expanded ? lists.flat() : preview(definition.type, lists, limit, selections)
    if (!options.length) return []
    return [{ ...definition, options, canExpand: lists.some(list => list.length > limit), expanded }]
  })
}

const previewRoom: Partial<Record<AttributeType, number>> = { color: 15, defect: 9 }

/** What is shown of a group until it is expanded: the first options of each type, and the chosen ones. */
function preview(
  group: AttributeType,
  lists: GarmentAttribute[][],
  limit: number,
  selections: AttributeSelections,
): GarmentAttribute[] {
  const isChosen = ({ attr_type, id }: GarmentAttribute) => selections[attr_type].includes(id)
  const options = lists.flatMap(list => list.filter((option, index) => index < limit || isChosen(option)))
  // Where there isn't room for all of them, chosen ones have priority.
  const inTurn = [...options.filter(isChosen), ...options.filter(option => !isChosen(option))]
  const kept = new Set(inTurn.slice(0, previewRoom[group]))
  return options.filter(option => kept.has(option))
}

/** Removes the attribute if it is chosen. Otherwise adds it, or replaces the chosen one where only one is allowed. */
export function toggledAttribute(
  selections: AttributeSelections,
  type: AttributeType,
  id: number,
  multiple: boolean,
): AttributeSelections {
  const chosen = selections[type]
  if (chosen.includes(id)) return { ...selections, [type]: chosen.filter(other => other !== id) }
  return { ...selections, [type]: multiple ? [...chosen, id] : [id] }
}

/** The background of a colour's button, and dark or white for its name, whichever is easier to read on it. */
export function colorOptionStyle({ attr_type, color_value }: GarmentAttribute) {
  if (attr_type !== 'color' || !/^#[0-9a-f]{6}$/i.test(color_value ?? '')) return undefined
  const linear = (from: number) => {
    const value = parseInt(String(color_value).slice(from, from + 2), 16) / 255
    return value <= 0.04045 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4
  }
  const luminance = 0.2126 * linear(1) + 0.7152 * linear(3) + 0.0722 * linear(5)
  return { backgroundColor: String(color_value), color: luminance > 0.179 ? '#17253D' : '#FFFFFF' }
}

/** "+10%" or "+¥5.00" */
export const extraPriceText = ({ price_type, price_value }: CatalogExtra) =>
  price_type === 'percent' ? `+${Number(price_value)}%` : `+¥${price_value}`
