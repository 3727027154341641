import type { AttributeType, CatalogService, GarmentAttribute } from '../api/catalogue'
import type { HoldDraft, HoldDraftItem, HoldSavePayload } from '../api/holds'
import { formatCents } from '../common/values/money'
import { copyAttributeSelections, emptyAttributeSelections, makeItem, type BasketItem } from './basket'
import type { Catalogue } from './catalogue'
import { sameRule } from './garmentChoice'
import { itemPayload, orderCustomer, type OrderInHand } from './orderPayload'

/**
 * The basket as it is put on hold, without the members' cards: a hold doesn't reserve their uses. An order with a price
 * change isn't put on hold at all.
 */
export function holdPayload(
  order: OrderInHand,
  attributes: readonly GarmentAttribute[],
  payableCents: number,
): HoldSavePayload {
  return {
    ...orderCustomer(order),
    estimated_amount: formatCents(payableCents),
    draft: {
      remark: order.remark,
      items: order.items.map(item => ({
        ...itemPayload({ ...item, entitlement: null }, attributes),
        service_name: item.name,
        attribute_ids: copyAttributeSelections(item.attributes),
      })),
    },
  }
}

/** The held garments at the present prices. Fails as a whole when any of them is no longer offered as it was. */
export const restoreItems = (draft: HoldDraft, catalogue: Catalogue) =>
  draft.items.map(held => restoreItem(held, catalogue))

function restoreItem(held: HoldDraftItem, catalogue: Catalogue): BasketItem {
  const service = catalogue.serviceById.get(held.service_item_id)
  const variant = service?.variants.find(({ id }) => id === held.variant_id)
  const rule = variant?.price_matrix.find(sameRule(held))
  // Lists that were empty may come back as null.
  const extras = service && restoreExtras(held.extra_ids ?? [], service)
  if (!service || !variant || !rule || !extras) {
    throw new Error(`挂单中“${held.service_name}”的服务配置已变化，请重新选择衣物`)
  }
  const attributes = emptyAttributeSelections()
  const known = (type: AttributeType, id: number) =>
    catalogue.attributes.some(attribute => attribute.attr_type === type && attribute.id === id)
  for (const type of Object.keys(attributes) as AttributeType[]) {
    attributes[type] = [...(held.attribute_ids?.[type] ?? [])]
    if (attributes[type].some(id => !known(type, id))) {
      throw new Error(`挂单中“${held.service_name}”的衣物属性已变化，请重新选择衣物`)
    }
  }
  return { ...makeItem(service, variant, rule, extras, attributes), remark: held.remark || '' }
}

/** The extras with these ids; null if one of them is no longer offered. */
function restoreExtras(ids: readonly number[], service: CatalogService) {
  const extras = service.extras.filter(({ id }) => ids.includes(id))
  return extras.length === new Set(ids).size ? extras : null
}
