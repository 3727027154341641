import { get, getPage, post, put, upload } from '../core/client'
import { withLists } from './whole'

export type ActivityType =
  'DIRECT_DISCOUNT' | 'FULL_REDUCTION' | 'PAID_SINGLE' | 'TIMES_CARD' | 'COUPON' | 'RECHARGE' | 'POINT_EXCHANGE'
export type ActivityStatus = 'DRAFT' | 'SCHEDULED' | 'ACTIVE' | 'PAUSED' | 'ENDED' | 'CANCELLED'
export type StoreScope = 'ALL_STORES' | 'SPECIFIED_STORES'
/** What the back-end does to an activity, and the last part of the path for it. */
export type LifecycleAction = 'publish' | 'pause' | 'resume' | 'end' | 'cancel'

/** Times are Unix seconds, null while there is none; money is decimal text. */
export interface ActivityFields {
  activity_type: ActivityType
  activity_name: string
  cover_image: string
  summary: string
  /** HTML for the customer's page. */
  content: string
  sale_store_scope_type: StoreScope
  redeem_store_scope_type: StoreScope
  start_time: number | null
  end_time: number | null
  total_stock: number | null
  /** 0: no limit. */
  per_member_limit: number
  per_order_limit: number
  allow_member_discount: number
  allow_coupon: number
  sort: number
}

interface PointSettings {
  points_required?: number
  benefit_type?: 'COUPON' | 'ENTITLEMENT'
  coupon_id?: number | null
}

export interface ActivityRule {
  market_price: string
  purchase_price: string
  discount_type: 'PERCENT' | 'FIXED_AMOUNT' | 'FIXED_PRICE'
  discount_value: string
  threshold_amount: string
  max_discount_amount: string | null
  benefit_quantity: number
  consume_quantity_per_item: number
  valid_type: 'ACTIVITY_PERIOD' | 'FIXED_RANGE' | 'AFTER_RECEIVE'
  valid_days: number
  valid_start_time: number | null
  valid_end_time: number | null
  allow_top_up: number
  include_extra: number
  /** The settings of an exchange of points, and what else came with a template. */
  config_json: PointSettings & Record<string, unknown>
}

export interface ActivityRechargeTier {
  recharge_amount: string
  gift_balance: string
  /** 1: in use. */
  status: number
  sort: number
}

/** What an activity is limited to, at its sale or at its use. */
export interface ActivityScope {
  scope_scene: string
  resource_type: string
  resource_ids: (number | string)[]
}

export interface MarketingTemplate {
  id: number
  template_name: string
  description: string | null
  activity_type: ActivityType
  sale_price: string | null
  cover_image: string | null
  usage_instructions: string | null
  /** Values for fields of the activity and its rule, its page on the phone, and more. */
  template_config_json: Record<string, unknown> | null
  /** Which of the template's values may be changed; null: none. */
  editable_fields_json: string[] | null
  can_use: boolean
  can_buy: boolean
  current_order: { order_status: string } | null
}

export interface MarketingActivity extends Omit<ActivityFields, 'summary' | 'cover_image' | 'content'> {
  id: number
  activity_code: string
  summary: string | null
  cover_image: string | null
  status: ActivityStatus
  status_name: string
  sold_quantity: number | string | null
}

/** An activity with the fields that only come with its detail. */
export interface MarketingActivityDetail extends MarketingActivity {
  content: string | null
  rule?: ActivityRule | null
  scopes?: ActivityScope[] | null
  recharge_tiers?: ActivityRechargeTier[] | null
  template_snapshot?: { template: MarketingTemplate; editable_fields?: string[] | null } | null
}

type Choices<Name extends string> = ({ id: number } & Record<Name, string>)[]

export interface MarketingActivityOptions {
  activity_types: Partial<Record<ActivityType, string>>
  stores: Choices<'store_name'>
  service_categories: Choices<'category_name'>
  service_items: Choices<'service_name'>
  wash_methods: Choices<'method_name'>
  service_levels: Choices<'level_name'>
  member_levels: Choices<'level_name'>
  point_coupons: Choices<'coupon_name'>
}

export interface ActivityUpdate {
  activity: ActivityFields
  rule: ActivityRule
  scopes: ActivityScope[]
  recharge_tiers: ActivityRechargeTier[]
}

/** `template_id` is 0 for an activity of the store's own making. */
export type ActivitySaveRequest = { template_id: number } & ActivityUpdate

export const getMarketingTemplateCatalog = () => get<MarketingTemplate[]>('laundry/marketing_template/catalog')
export const getMarketingActivityOptions = async () =>
  withLists(
    (await get<Partial<MarketingActivityOptions> | null>('laundry/marketing_activity/options')) ?? {},
    ...(['stores', 'service_categories', 'service_items', 'wash_methods'] as const),
    ...(['service_levels', 'member_levels', 'point_coupons'] as const),
  )
export const getMarketingActivities = (params: { page: number; limit: number }) =>
  getPage<MarketingActivity>('laundry/marketing_activity', params)
export const getMarketingActivity = (id: number) => get<MarketingActivityDetail>(`laundry/marketing_activity/${id}`)
export const createMarketingActivity = (payload: ActivitySaveRequest) => post('laundry/marketing_activity', payload)
export const updateMarketingActivity = (id: number, payload: ActivityUpdate) =>
  put(`laundry/marketing_activity/${id}`, payload)

export const publishMarketingActivity = (id: number) => post(`laundry/marketing_activity/${id}/publish`)
export const pauseMarketingActivity = (id: number) => post(`laundry/marketing_activity/${id}/pause`)
export const resumeMarketingActivity = (id: number) => post(`laundry/marketing_activity/${id}/resume`)
export const endMarketingActivity = (id: number) => post(`laundry/marketing_activity/${id}/end`)
export const cancelMarketingActivity = (id: number) => post(`laundry/marketing_activity/${id}/cancel`)

export interface PromoterRelation {
  id: number
  site_name: string | null
  target_site_id: number
  bind_time: number
  /** 1: valid. */
  status: number
}

export interface PromoterOverview {
  /** None while the site is no promoter. */
  promoter: {
    promoter_code: string
    available_amount: string
    frozen_amount: string
    withdrawn_amount: string
  } | null
  relation_count: number
  relations: PromoterRelation[]
}

export type PromoterWithdrawRequest =
  | { amount: string; withdraw_type: 'SERVICE_ACCOUNT' }
  | { amount: string; withdraw_type: 'WECHAT'; account_no: string; account_name: string }

export const getPromoterOverview = async () =>
  withLists(await get<PromoterOverview>('laundry/promoter/overview'), 'relations')
export const applyPromoterWithdraw = (data: PromoterWithdrawRequest) => post('laundry/promoter/withdraw', data)

/** A picture or film for the texts of activities. */
export interface ContentFile {
  /** With its host: customers see it outside the program. */
  url: string
  name: string
}

export type ContentFileKind = 'image' | 'video'

export const getContentFiles = (kind: ContentFileKind) => get<ContentFile[]>('sys/ueditor', { kind })
export const uploadContentFile = (file: File) => upload<ContentFile>('sys/ueditor', { file })
/**
 * Has the back-end copy pictures from other hosts. Returns the addresses of the copies that it could make, by the
 * address that was sent.
 */
export const keepForeignPictures = (addresses: string[]) => put<Record<string, string>>('sys/ueditor', { addresses })
