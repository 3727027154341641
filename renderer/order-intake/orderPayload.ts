import type { AttributeType, GarmentAttribute } from '../api/catalogue'
import type { EligibleCoupon } from '../api/coupons'
import type { Member } from '../api/members'
import type { AttributeSnapshot, ManualAdjustment, OrderCreatePayload, OrderItemPayload } from '../api/orders'
import { selectedAttributes, type AttributeSelections, type BasketItem } from './basket'

/** The order being taken, as the clerk has it in hand. */
export interface OrderInHand {
  storeId: number
  member: Member | null
  guestName: string
  guestMobile: string
  remark: string
  items: readonly BasketItem[]
  coupon: EligibleCoupon | null
  adjustment: ManualAdjustment | null
}

/** The store and the customer, in the fields that orders and holds share. */
export const orderCustomer = ({ storeId, member, guestName, guestMobile }: OrderInHand) => ({
  store_id: storeId,
  member_id: member?.member_id ?? 0,
  customer_name: member?.nickname || guestName,
  customer_mobile: member?.mobile || guestMobile,
})

type Customer = ReturnType<typeof orderCustomer>

/** The same member, or the same mobile number. Customers without a number aren't taken for each other. */
export const isSameCustomer = (one: Customer, other: Customer) =>
  (one.member_id > 0 && one.member_id === other.member_id) ||
  (one.customer_mobile !== '' && one.customer_mobile === other.customer_mobile)

/** Names an order in messages before it has a number. */
export function customerLine(order: OrderInHand): string {
  const { customer_name, customer_mobile } = orderCustomer(order)
  return [customer_name, customer_mobile].filter(Boolean).join(' ')
}

export function orderPayload(order: OrderInHand, attributes: readonly GarmentAttribute[]): OrderCreatePayload {
  return {
    ...orderCustomer(order),
    order_source: 'POS',
    fulfillment_type: 'STORE',
    remark: order.remark,
    member_coupon_id: order.coupon?.member_coupon_id ?? 0,
    ...(order.adjustment && { manual_adjustment: order.adjustment }),
    items: order.items.map(item => itemPayload(item, attributes)),
  }
}

export function itemPayload(item: BasketItem, attributes: readonly GarmentAttribute[]): OrderItemPayload {
  const { rule, entitlement } = item
  const firstName = (type: AttributeType) => selectedAttributes(item.attributes, type, attributes)[0]?.attr_name ?? ''
  return {
    service_item_id: item.serviceId,
    variant_id: item.variantId,
    wash_method_id: rule.wash_method_id,
    service_level_id: rule.service_level_id,
    extra_ids: item.extras.map(({ id }) => id),
    color: firstName('color'),
    material: firstName('material'),
    defect_snapshot: attributeSnapshot(item.attributes, ['defect', 'stain'], attributes),
    care_snapshot: attributeSnapshot(item.attributes, ['care', 'annex'], attributes),
    remark: item.remark,
    ...(entitlement && {
      entitlement_id: entitlement.id,
      entitlement_redemption_key: item.entitlementRedemptionKey,
    }),
  }
}

/** The chosen attributes by type, only for types with a choice; null without any. */
export function attributeSnapshot(
  selections: AttributeSelections,
  types: readonly AttributeType[],
  attributes: readonly GarmentAttribute[],
): AttributeSnapshot | null {
  const chosen = types
    .map(type => [type, selectedAttributes(selections, type, attributes)] as const)
    .filter(([, list]) => list.length > 0)
  return chosen.length ? Object.fromEntries(chosen) : null
}
