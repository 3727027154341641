import type {
  ClientCombination,
  ClientCombinationNames,
  ClientServiceRule,
  FactoryMappingInput,
  FactoryMappingItem,
  FactoryServiceMapping,
  OfferedPrice,
} from '../../api/partnerships'

export interface PriceChoice {
  value: number
  label: string
}

export const ruleLabel = (rule: ClientCombinationNames) =>
  [
    rule.client_service_name,
    rule.client_variant_name,
    rule.client_wash_method_name,
    rule.client_service_level_name,
  ].join(' / ')

export const ruleKey = (sold: ClientCombination) =>
  [sold.client_service_item_id, sold.client_variant_id, sold.client_wash_method_id, sold.client_service_level_id].join(
    ':',
  )

export const soldIds = (sold: ClientCombination): ClientCombination => ({
  client_service_item_id: sold.client_service_item_id,
  client_variant_id: sold.client_variant_id,
  client_wash_method_id: sold.client_wash_method_id,
  client_service_level_id: sold.client_service_level_id,
})

export const mappingInput = (mapping: FactoryServiceMapping): FactoryMappingInput => ({
  ...soldIds(mapping),
  price_plan_item_id: mapping.price_plan_item_id ?? 0,
  status: Number(mapping.status),
  remark: mapping.remark ?? '',
})

export const priceChoice = (price: OfferedPrice): PriceChoice => ({
  value: price.price_plan_item_id,
  label: [
    price.service_name,
    price.variant_name,
    price.wash_method_name,
    price.service_level_name,
    `¥${price.price}`,
  ].join(' / '),
})

/** The prices on offer, and the mapping's own price even if it is no longer offered. */
export function choicesFor(offered: PriceChoice[], mapping: FactoryServiceMapping | null): PriceChoice[] {
  const held = mapping?.price_plan_item_id
  if (!held || offered.some(({ value }) => value === held)) return offered
  const names = [
    mapping.factory_service_name,
    mapping.factory_variant_name,
    mapping.factory_wash_method_name,
    mapping.factory_service_level_name,
    mapping.settlement_price === null ? '未定价' : `¥${mapping.settlement_price}`,
  ]
  return [{ value: held, label: names.filter(Boolean).join(' / ') }, ...offered]
}

/** What a batch sends: the ticked combinations that have a price. */
export const chosenItems = (
  rules: readonly ClientServiceRule[],
  ticked: ReadonlySet<string>,
  choices: ReadonlyMap<string, number>,
): FactoryMappingItem[] =>
  rules.flatMap(rule => {
    const price_plan_item_id = choices.get(rule.rule_key)
    return ticked.has(rule.rule_key) && price_plan_item_id ? [{ ...soldIds(rule), price_plan_item_id }] : []
  })
