import { expect, test } from 'vitest'
import type { MarketingActivityDetail, MarketingTemplate } from '../../api/marketing'
import {
  type ActivityDraft,
  activityDefaults,
  canEdit,
  complaintAbout,
  customDraft,
  draftOf,
  normalizeTemplate,
  onActivityTypeChanged,
  updateOf,
} from './activityDraft'

const template: MarketingTemplate = {
  id: 7,
  template_name: '洗护卡',
  description: '',
  activity_type: 'COUPON',
  sale_price: null,
  cover_image: null,
  usage_instructions: '<p>说明</p>',
  template_config_json: {
    activity_name: '春季洗护卡',
    coupon_type: 'FIXED_PRICE',
    coupon_value: '5.00',
    discount_type: 'PERCENT',
    benefit_quantity: '3',
    sale_store_scope_type: 'SPECIFIED_STORES',
    points_required: 800,
    visual_page: { schema_version: 1 },
    gift_amount: '9.00',
    config_json: { lost: true },
  },
  editable_fields_json: ['activity_name'],
  can_use: true,
  can_buy: false,
  current_order: null,
}

test('a template’s settings become fields, and what is no field stays with the rule', () => {
  const draft = normalizeTemplate(template, 21)
  expect(draft).toMatchObject({
    activity: { activity_name: '春季洗护卡', summary: '', content: '<p>说明</p>' },
    rule: { discount_type: 'FIXED_PRICE', discount_value: '5.00', benefit_quantity: 3 },
    stores: { SALE: [21], REDEEM: [] },
  })
  expect(draft.rule.config_json).toEqual({ points_required: 800, visual_page: { schema_version: 1 } })
  expect([canEdit(draft, 'activity_name'), canEdit(draft, 'content')]).toEqual([true, false])
  expect(complaintAbout(normalizeTemplate(template, 0))?.text).toBe('请选择销售门店')
})

test('an activity goes back as it came, with restrictions that the form doesn’t know', () => {
  const scopes = [
    { scope_scene: 'SALE', resource_type: 'STORE', resource_ids: [3, 5] },
    { scope_scene: 'SALE', resource_type: 'MEMBER_LEVEL', resource_ids: [2] },
    { scope_scene: 'REDEEM', resource_type: 'SERVICE_ITEM', resource_ids: [8, 9] },
    { scope_scene: 'SALE', resource_type: 'CHANNEL', resource_ids: ['a'] },
    { scope_scene: 'GIFT', resource_type: 'STORE', resource_ids: [1] },
  ]
  const { activity, rule } = updateOf(customDraft())
  const fields = { ...activity, activity_name: '老活动', sale_store_scope_type: 'SPECIFIED_STORES' as const }
  const detail = { id: 4, status: 'DRAFT', sold_quantity: 2, ...fields, rule, scopes } as MarketingActivityDetail
  expect(updateOf(draftOf(detail))).toEqual({ activity: fields, rule, scopes, recharge_tiers: [] })
})

test('another type begins with a rule of its own and keeps the rest', () => {
  const draft = customDraft()
  Object.assign(draft.activity, { activity_name: '名称', activity_type: 'TIMES_CARD' })
  draft.rule.purchase_price = '99'
  onActivityTypeChanged(draft)
  expect(draft).toMatchObject({
    activity: { activity_name: '名称' },
    rule: { purchase_price: '0.00', benefit_quantity: 2 },
  })
})

const named = { activity: { ...activityDefaults, activity_name: '活动' } }
const exchange = { ...activityDefaults, activity_name: '活动', activity_type: 'POINT_EXCHANGE' as const }
const rule = (benefit_type: 'COUPON' | 'ENTITLEMENT') => ({ ...customDraft().rule, config_json: { benefit_type } })
const tier = { recharge_amount: '', gift_balance: '', status: 0, sort: 0 }
const recharge = { ...activityDefaults, activity_name: '活动', activity_type: 'RECHARGE' as const }
test.each<[Partial<ActivityDraft>, string | undefined]>([
  [{}, '请输入活动名称'],
  [named, undefined],
  [{ activity: { ...named.activity, end_time: 5 } }, undefined],
  [{ activity: { ...named.activity, start_time: 5, end_time: 5 } }, '活动开始时间必须早于结束时间'],
  [{ activity: { ...named.activity, redeem_store_scope_type: 'SPECIFIED_STORES' } }, '请选择核销门店'],
  [{ activity: exchange, rule: rule('COUPON') }, '请选择积分兑换券'],
  [{ activity: exchange, rule: rule('ENTITLEMENT') }, undefined],
  [{ activity: recharge, tiers: [tier] }, '请至少配置一个启用的充值档位'],
  [{ activity: recharge, tiers: [tier, { ...tier, status: 1 }] }, undefined],
])('complaint %#: %s', (changes, text) => {
  expect(complaintAbout({ ...customDraft(), ...changes })?.text).toBe(text)
})
