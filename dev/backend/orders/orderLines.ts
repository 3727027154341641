import type { CatalogService } from '../../../renderer/api/catalogue'
import type { EntitlementRedemption, ManualAdjustment, OrderDiscount } from '../../../renderer/api/orders'
import type { priceOrder } from '../catalogue/pricing'
import { Refusal } from '../frame'
import type { UsableCoupon } from '../members/coupons'
import { sum, yuan } from '../money'
import type { Partnership } from '../partnerships/partnerships'
import type { ChosenGarment } from './chosenGarments'
import type { Garment } from './orders'

export type OrderPrice = ReturnType<typeof priceOrder<ChosenGarment>>
export type PricedGarment = OrderPrice['garments'][number]

/** Reasons for changing a price by hand. */
export const changeReasons: Record<string, string> = {
  CUSTOMER_CARE: '客户关怀',
  QUALITY_COMPENSATION: '品质补偿',
  ROUNDING: '抹零',
  MANAGER_APPROVAL: '店长特批',
  OTHER: '其他',
}

export interface DiscountReasons {
  hasMemberPrice: boolean
  coupon?: UsableCoupon
  change?: ManualAdjustment
}

/** All discounts of an order, for each garment and reason. */
export function discountLines(
  { garments }: OrderPrice,
  itemIds: number[],
  { hasMemberPrice, coupon, change }: DiscountReasons,
): OrderDiscount[] {
  const before = (priced: PricedGarment[]) => yuan(sum(priced.map(({ amount, manualShare }) => amount + manualShare)))
  return garments.flatMap((priced, at) => {
    const { garment, listed, regular, amount, couponShare, manualShare } = priced
    const line = (cents: number, reason: Partial<OrderDiscount>): OrderDiscount[] =>
      cents > 0 ? [{ ...noReason, ...reason, discount_amount: yuan(cents), order_item_id: itemIds[at] ?? 0 }] : []
    return [
      ...line(
        listed - regular,
        hasMemberPrice && garment.cell.allow_member_discount
          ? { discount_type: 'MEMBER', title: '会员等级优惠' }
          : { discount_type: 'PROMOTION', title: '服务特价' },
      ),
      ...line(regular - amount - couponShare - manualShare, {
        discount_type: 'ACTIVITY',
        title: garment.card?.activity_name,
        source_id: garment.card?.id,
        snapshot_json: { entitlement_id: garment.card?.id },
      }),
      ...line(couponShare, {
        discount_type: 'COUPON',
        title: coupon?.coupon_name,
        source_id: coupon?.member_coupon_id,
      }),
      ...line(manualShare, {
        discount_type: 'MANUAL',
        title: '人工改价',
        source_code: change?.reason_code,
        remark: change?.remark,
        snapshot_json: change && {
          scope: change.scope,
          requested_before_amount: before(change.scope === 'ORDER' ? garments : [priced]),
          requested_target_amount: change.target_amount,
          reason_label: changeReasons[change.reason_code],
          remark: change.remark,
        },
      }),
    ]
  })
}

const noReason = {
  discount_type: 'OTHER',
  title: '',
  source_id: 0,
  source_code: '',
  remark: '',
  snapshot_json: null,
} as const

export const itemCode = (id: number) => `LI${id.toString(36).toUpperCase().padStart(6, '0')}`

const processMode = ({ process_mode, default_process_mode }: CatalogService) =>
  process_mode === 'OPTIONAL' ? default_process_mode : process_mode

/** A new garment of an order. If it is washed in a factory, it gets the partnership. */
export function newGarment(
  { garment, amount, regular }: PricedGarment,
  partnership: Partnership | undefined,
  id: number,
  now: number,
): Garment {
  const { ordered, service, card } = garment
  const process_mode = processMode(service)
  if (process_mode === 'FACTORY' && !partnership) {
    throw new Refusal(`“${service.service_name}”需送厂代洗，请先为门店设置合作中的默认工厂`)
  }
  const redemption: EntitlementRedemption | undefined = card && {
    id,
    entitlement_id: card.id,
    redemption_no: ordered.entitlement_redemption_key ?? '',
    order_item_id: id,
    status: 'USED',
    quantity: card.consume_quantity,
    allocated_amount: card.allocated_amount,
    original_amount: yuan(regular),
    locked_at: now,
    used_at: now,
    reversed_at: 0,
    update_time: now,
    snapshot_json: {
      activity: { activity_name: card.activity_name },
      service: { service_name: service.service_name },
    },
  }
  return {
    id,
    item_code: itemCode(id),
    service_item_id: service.id,
    variant_id: ordered.variant_id,
    wash_method_id: ordered.wash_method_id,
    service_level_id: ordered.service_level_id,
    factory_partner_id: process_mode === 'FACTORY' ? (partnership?.id ?? 0) : 0,
    category_id: service.category_id,
    extra_ids: ordered.extra_ids,
    service_name: service.service_name,
    variant_name: garment.variantName,
    wash_method_name: garment.cell.wash_method_name,
    service_level_name: garment.cell.service_level_name,
    service_image: service.image,
    item_status: 'PROCESSING',
    process_mode,
    factory_status: process_mode === 'FACTORY' ? 'WAIT_FACTORY' : '',
    rack_status: 'UNRACKED',
    color: ordered.color,
    material: ordered.material,
    defect_snapshot: ordered.defect_snapshot,
    care_snapshot: ordered.care_snapshot,
    remark: ordered.remark,
    images: [],
    redemptions: redemption ? [redemption] : [],
    final_price: yuan(amount),
  }
}
