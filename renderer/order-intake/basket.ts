import type {
  AttributeType,
  CatalogExtra,
  CatalogPriceRule,
  CatalogService,
  CatalogVariant,
  EligibleEntitlement,
  GarmentAttribute,
} from '../api/catalogue'
import { durationText } from './catalogue'

/** The ids of a garment's chosen attributes, by type. */
export type AttributeSelections = Record<AttributeType, readonly number[]>

/** One garment in the basket. It is never changed in place: an edit replaces it by another one with the same key. */
export interface BasketItem {
  readonly key: number
  readonly serviceId: number
  readonly variantId: number
  readonly variantName: string
  readonly name: string
  /** The picture's path as the catalogue names it. */
  readonly image: string
  readonly duration: number
  readonly durationUnit: string
  readonly rule: CatalogPriceRule
  readonly extras: readonly CatalogExtra[]
  readonly attributes: AttributeSelections
  readonly remark: string
  readonly entitlement: EligibleEntitlement | null
  /** Lets the back-end recognise a repeated request, so that the card is used once; empty without a card. */
  readonly entitlementRedemptionKey: string
}

/** One entry of the basket: garments that are alike in all that the customer pays for or the laundry has to know. */
export interface BasketGroup {
  key: string
  item: BasketItem
  indexes: number[]
  quantity: number
  attributeSummary: string
  extraSummary: string
}

export const emptyAttributeSelections = (): AttributeSelections => ({
  color: [],
  material: [],
  defect: [],
  stain: [],
  care: [],
  annex: [],
})

export const copyAttributeSelections = (from: AttributeSelections): AttributeSelections => ({
  color: [...from.color],
  material: [...from.material],
  defect: [...from.defect],
  stain: [...from.stain],
  care: [...from.care],
  annex: [...from.annex],
})

let lastKey = 0

export function makeItem(
  service: CatalogService,
  variant: CatalogVariant,
  rule: CatalogPriceRule,
  extras: readonly CatalogExtra[] = [],
  attributes = emptyAttributeSelections(),
): BasketItem {
  return {
    key: ++lastKey,
    serviceId: service.id,
    variantId: variant.id,
    variantName: variant.variant_name,
    name: service.service_name,
    image: service.image_thumb || service.image,
    duration: service.default_duration ?? 0,
    durationUnit: service.duration_unit,
    rule,
    extras,
    attributes,
    remark: '',
    entitlement: null,
    entitlementRedemptionKey: '',
  }
}

const ascending = (ids: readonly number[]) => ids.toSorted((a, b) => a - b)

/** Garments with the same text are of one kind, and share an entry of the basket. */
export function basketItemSignature({ rule, attributes, entitlement, ...item }: BasketItem): string {
  return JSON.stringify({
    serviceId: item.serviceId,
    variantId: item.variantId,
    washMethodId: rule.wash_method_id,
    serviceLevelId: rule.service_level_id,
    originalPrice: rule.original_price,
    salePrice: rule.sale_price,
    extraIds: ascending(item.extras.map(({ id }) => id)),
    attributes: {
      color: ascending(attributes.color),
      material: ascending(attributes.material),
      defect: ascending(attributes.defect),
      stain: ascending(attributes.stain),
      care: ascending(attributes.care),
      annex: ascending(attributes.annex),
    },
    remark: item.remark,
    entitlement: entitlement && {
      id: entitlement.id,
      consumeQuantity: entitlement.consume_quantity,
      allocatedAmount: entitlement.allocated_amount,
      includeExtra: entitlement.include_extra,
      allowTopUp: entitlement.allow_top_up,
    },
  })
}

/** The entries of the basket, in the order in which each kind was first added. */
export function basketGroups(items: readonly BasketItem[], attributes: readonly GarmentAttribute[]): BasketGroup[] {
  const groups = new Map<string, BasketGroup>()
  items.forEach((item, index) => {
    const key = basketItemSignature(item)
    const group = groups.get(key)
    if (group) {
      group.indexes.push(index)
      group.quantity++
      return
    }
    const chosen = attributes.filter(({ attr_type, id }) => item.attributes[attr_type].includes(id))
    groups.set(key, {
      key,
      item,
      indexes: [index],
      quantity: 1,
      attributeSummary: chosen.map(({ attr_name }) => attr_name).join(' · '),
      extraSummary: item.extras.map(({ extra_name }) => extra_name).join(' · '),
    })
  })
  return [...groups.values()]
}

/** The chosen attributes of one type as the catalogue holds them; ids that it doesn't know are left out. */
export const selectedAttributes = (
  selections: AttributeSelections,
  type: AttributeType,
  attributes: readonly GarmentAttribute[],
) => attributes.filter(({ attr_type, id }) => attr_type === type && selections[type].includes(id))

/** The service level also takes the place of a missing duration, so it can stand there twice. */
export function itemDetailText({ variantName, rule, duration, durationUnit, entitlement }: BasketItem): string {
  return [
    variantName,
    rule.wash_method_name,
    rule.service_level_name,
    durationText(duration, durationUnit) || rule.service_level_name,
    entitlement && `权益${entitlement.consume_quantity}次`,
  ]
    .filter(Boolean)
    .join(' | ')
}
