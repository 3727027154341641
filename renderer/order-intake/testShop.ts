// A small shop for the tests of the counter's rules.
import type { CatalogPriceRule, CatalogService, EligibleEntitlement, OrderCatalog } from '../api/catalogue'
import type { EligibleCoupon } from '../api/coupons'
import type { Member } from '../api/members'
import { makeItem, type BasketItem } from './basket'
import { indexCatalogue } from './catalogue'

const rule = (method: number, level: number, sale: string, more: Partial<CatalogPriceRule> = {}): CatalogPriceRule => ({
  wash_method_id: method,
  wash_method_name: method === 1 ? '干洗' : '水洗',
  service_level_id: level,
  service_level_name: level === 1 ? '标准' : '精洗',
  sale_price: sale,
  original_price: null,
  is_default: 0,
  allow_member_discount: 1,
  ...more,
})

const service = (id: number, name: string, category: number, more: Partial<CatalogService> = {}): CatalogService => ({
  id,
  service_name: name,
  category_id: category,
  image_thumb: '',
  image: `upload/${id}.jpg`,
  process_mode: 'LOCAL',
  default_process_mode: 'LOCAL',
  default_duration: 3,
  duration_unit: 'DAY',
  default_price: null,
  variants: [],
  extras: [],
  ...more,
})

const shirtPrice = rule(2, 1, '10.05', { is_default: 1 })
const coatPrice = rule(1, 1, '40.00', { is_default: 1, original_price: '50.00' })

export const shirt = service(1, '衬衫', 11, {
  default_price: shirtPrice,
  variants: [
    { id: 10, variant_name: '普通', default_price: shirtPrice, price_matrix: [shirtPrice, rule(1, 1, '15.00')] },
  ],
  extras: [
    { id: 1, extra_name: '加急', price_type: 'percent', price_value: '12.5' },
    { id: 2, extra_name: '去渍', price_type: 'fixed', price_value: '5.00' },
  ],
})

export const coat = service(2, '大衣', 12, {
  process_mode: 'OPTIONAL',
  default_process_mode: 'FACTORY',
  variants: [
    {
      id: 20,
      variant_name: '短款',
      default_price: coatPrice,
      price_matrix: [rule(2, 2, '45.00'), coatPrice, rule(1, 2, '60.00')],
    },
    { id: 21, variant_name: '长款', default_price: null, price_matrix: [] },
    { id: 22, variant_name: '羊绒', default_price: rule(1, 2, '88.00'), price_matrix: [rule(1, 2, '88.00')] },
  ],
})

export const orderCatalog: OrderCatalog = {
  services: [shirt, coat, service(3, '衬衫裙', 13)],
  attributes: [
    { id: 1, attr_type: 'color', attr_name: '黑色', color_value: '#000000' },
    { id: 2, attr_type: 'color', attr_name: '白色', color_value: '#FFFFFF' },
    { id: 3, attr_type: 'material', attr_name: '羊毛' },
    { id: 4, attr_type: 'defect', attr_name: '破洞' },
    { id: 5, attr_type: 'stain', attr_name: '油渍' },
    { id: 6, attr_type: 'annex', attr_name: '腰带' },
  ],
  categories: [
    {
      id: 1,
      category_name: '上衣',
      children: [
        { id: 11, category_name: '衬衫' },
        { id: 12, category_name: '外套' },
      ],
    },
    { id: 2, category_name: '裙子', children: [{ id: 13, category_name: '连衣裙' }] },
  ],
}

export const catalogue = indexCatalogue(orderCatalog)

export const member: Member = {
  member_id: 7,
  member_no: 'M0007',
  nickname: '王小明',
  mobile: '13800000007',
  headimg: '',
  sex: 0,
  birthday: '',
  member_level: 2,
  member_level_name: '金卡',
  member_discount_percent: 85,
  balance: '100.00',
  point: 20,
  status: 1,
  register_store_name: '',
  create_time: 1_700_000_000,
  laundry_remark: '',
}

export const coupon = (payable: string, id = 1): EligibleCoupon => ({
  member_coupon_id: id,
  coupon_name: '满减券',
  coupon_type: 'AMOUNT',
  coupon_value: '10',
  discount_amount: '10.00',
  payable_amount: payable,
})

export const card = (allocated: string, more: Partial<EligibleEntitlement> = {}): EligibleEntitlement => ({
  id: 5,
  activity_name: '洗衣卡',
  remaining_quantity: 4,
  consume_quantity: 1,
  allocated_amount: allocated,
  include_extra: false,
  allow_top_up: true,
  ...more,
})

/** A shirt at another price. */
export const shirtAt = (price: string, more: Partial<BasketItem> = {}): BasketItem => {
  const [variant] = shirt.variants
  if (!variant) throw new Error('the shirt has a variant')
  return { ...makeItem(shirt, variant, { ...shirtPrice, sale_price: price }), ...more }
}
