import type { MarketingTemplate } from '../../../renderer/api/marketing'
import type { Routes } from '../frame'
import { garmentPicture } from '../photos/garmentPictures'
import type { State } from '../state'
import { cardPage, plainPage } from './pages'

declare module '../state' {
  interface State {
    marketingTemplates: MarketingTemplate[]
  }
}

const common = ['activity_name', 'start_time', 'end_time', 'total_stock', 'cover_image', 'summary', 'content']
const free = { sale_price: '0.00', can_use: true, can_buy: false, current_order: null }
const paid = { sale_price: '19.90', can_use: false, can_buy: true, current_order: null }

export function seedMarketingTemplates(state: State): void {
  const templates: Omit<MarketingTemplate, 'id'>[] = [
    {
      ...free,
      template_name: '衬衫洗护十次卡',
      description: '上班族最爱的次卡，一次购买，十次安心。',
      activity_type: 'TIMES_CARD',
      cover_image: garmentPicture('shirt', 0),
      usage_instructions: '<p>每件衬衫扣减一次，有效期内全部门店可用。</p>',
      template_config_json: {
        purchase_price: '99.00',
        market_price: '150.00',
        benefit_quantity: 10,
        per_member_limit: 3,
        per_order_limit: 2,
        valid_type: 'AFTER_RECEIVE',
        valid_days: 365,
        visual_page: cardPage,
      },
      editable_fields_json: [...common, 'purchase_price', 'market_price', 'per_member_limit'],
    },
    {
      ...free,
      template_name: '换季充值有礼',
      description: '三档充值，多充多送。',
      activity_type: 'RECHARGE',
      cover_image: garmentPicture('coat', 1),
      usage_instructions: '<p>充值本金与赠送余额均可用于洗护消费。</p>',
      template_config_json: {
        valid_type: 'ACTIVITY_PERIOD',
        recharge_tiers: [
          { recharge_amount: '300.00', gift_balance: '30.00', status: 1, sort: 0 },
          { recharge_amount: '600.00', gift_balance: '80.00', status: 1, sort: 1 },
          { recharge_amount: '1200.00', gift_balance: '200.00', status: 1, sort: 2 },
        ],
        visual_page: plainPage,
      },
      editable_fields_json: common,
    },
    {
      ...free,
      template_name: '新客体验价',
      description: '9.9 元体验一次标准洗护。',
      activity_type: 'PAID_SINGLE',
      cover_image: garmentPicture('tee', 2),
      usage_instructions: '',
      template_config_json: {
        purchase_price: '9.90',
        market_price: '29.90',
        benefit_quantity: 1,
        per_member_limit: 1,
        sale_store_scope_type: 'SPECIFIED_STORES',
      },
      editable_fields_json: null,
    },
    {
      ...paid,
      template_name: '冬衣大作战',
      description: '羽绒服、大衣满额立减，含全套页面装修。',
      activity_type: 'FULL_REDUCTION',
      cover_image: garmentPicture('puffer', 3),
      usage_instructions: '<p>满额自动减免。</p>',
      template_config_json: {
        coupon_type: 'FIXED_AMOUNT',
        coupon_value: '30.00',
        threshold_amount: '200.00',
        // Of a later version, which can't be drawn yet.
        visual_page: { ...cardPage, schema_version: 2 },
      },
      editable_fields_json: common,
    },
    {
      ...paid,
      sale_price: '39.00',
      current_order: { order_status: 'PENDING' },
      template_name: '会员日全场折扣',
      description: '每月会员日直接打折。',
      activity_type: 'DIRECT_DISCOUNT',
      cover_image: garmentPicture('suit', 0),
      usage_instructions: '',
      template_config_json: { discount_type: 'PERCENT', discount_value: '85.0000' },
      editable_fields_json: common,
    },
    {
      ...paid,
      sale_price: '99.00',
      can_buy: false,
      template_name: '积分换好礼',
      description: '',
      activity_type: 'POINT_EXCHANGE',
      cover_image: '',
      usage_instructions: '',
      template_config_json: { points_required: 800, benefit_type: 'ENTITLEMENT', benefit_quantity: 1 },
      editable_fields_json: common,
    },
  ]
  state.marketingTemplates = templates.map((template, at) => ({ id: at + 1, ...template }))
}

export function templateRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/marketing_template/catalog', 'laundry_marketing_catalog', () => state.marketingTemplates)
}
