import type {
  ActivityFields,
  ActivityRechargeTier,
  ActivityRule,
  ActivityScope,
  ActivityType,
  ActivityUpdate,
  MarketingActivityDetail,
  MarketingActivityOptions,
  MarketingTemplate,
} from '../../api/marketing'

export type Scene = 'SALE' | 'REDEEM'
export const marketingScopeScenes: { key: Scene; label: string }[] = [
  { key: 'SALE', label: '购买/领取范围' },
  { key: 'REDEEM', label: '使用/核销范围' },
]

type ResourceType = 'SERVICE_CATEGORY' | 'SERVICE_ITEM' | 'WASH_METHOD' | 'SERVICE_LEVEL' | 'MEMBER_LEVEL'
type Named = { id: number; name: string }[]
type Options = MarketingActivityOptions

/** Kinds of things that an activity can be limited to, with the choices for each. */
export const marketingScopeResources: { key: ResourceType; label: string; choices: (options: Options) => Named }[] = [
  {
    key: 'SERVICE_CATEGORY',
    label: '服务分类',
    choices: o => o.service_categories.map(one => ({ id: one.id, name: one.category_name })),
  },
  {
    key: 'SERVICE_ITEM',
    label: '服务项目',
    choices: o => o.service_items.map(one => ({ id: one.id, name: one.service_name })),
  },
  {
    key: 'WASH_METHOD',
    label: '洗护方式',
    choices: o => o.wash_methods.map(one => ({ id: one.id, name: one.method_name })),
  },
  {
    key: 'SERVICE_LEVEL',
    label: '服务等级',
    choices: o => o.service_levels.map(one => ({ id: one.id, name: one.level_name })),
  },
  {
    key: 'MEMBER_LEVEL',
    label: '会员等级',
    choices: o => o.member_levels.map(one => ({ id: one.id, name: one.level_name })),
  },
]

export const activityDefaults: ActivityFields = {
  activity_type: 'DIRECT_DISCOUNT',
  activity_name: '',
  cover_image: '',
  summary: '',
  content: '',
  sale_store_scope_type: 'ALL_STORES',
  redeem_store_scope_type: 'ALL_STORES',
  start_time: null,
  end_time: null,
  total_stock: null,
  per_member_limit: 0,
  per_order_limit: 1,
  allow_member_discount: 0,
  allow_coupon: 0,
  sort: 0,
}

const ruleDefaults: ActivityRule = {
  market_price: '0.00',
  purchase_price: '0.00',
  discount_type: 'PERCENT',
  discount_value: '0.0000',
  threshold_amount: '0.00',
  max_discount_amount: null,
  benefit_quantity: 0,
  consume_quantity_per_item: 1,
  valid_type: 'ACTIVITY_PERIOD',
  valid_days: 0,
  valid_start_time: null,
  valid_end_time: null,
  allow_top_up: 1,
  include_extra: 0,
  config_json: {},
}

/** An activity as the editor holds it. */
export interface ActivityDraft {
  /** Null for a new activity. */
  id: number | null
  template: MarketingTemplate | null
  /** The fields that the template lets the user change. */
  editable: string[]
  activity: ActivityFields
  rule: ActivityRule
  stores: Record<Scene, number[]>
  /** What the activity is limited to; an empty list sets no limit. */
  resources: Record<Scene, Record<ResourceType, number[]>>
  /** Limits that the form doesn't offer. They are sent back as they came. */
  otherScopes: ActivityScope[]
  tiers: ActivityRechargeTier[]
}

const noResources = () =>
  Object.fromEntries(marketingScopeResources.map(({ key }) => [key, []])) as unknown as Record<ResourceType, number[]>

const blankDraft = (): ActivityDraft => ({
  id: null,
  template: null,
  editable: [],
  activity: { ...activityDefaults },
  rule: { ...ruleDefaults, config_json: {} },
  stores: { SALE: [], REDEEM: [] },
  resources: { SALE: noResources(), REDEEM: noResources() },
  otherScopes: [],
  tiers: [],
})

export const canEdit = ({ template, editable }: ActivityDraft, field: string) => !template || editable.includes(field)

export function customDraft(): ActivityDraft {
  const draft = blankDraft()
  onActivityTypeChanged(draft)
  return draft
}

/** Called after a change of type: the rule begins anew, but name, times, texts and scopes stay. */
export function onActivityTypeChanged(draft: ActivityDraft): void {
  const byType: Partial<Record<ActivityType, Partial<ActivityRule>>> = {
    FULL_REDUCTION: { discount_type: 'FIXED_AMOUNT' },
    PAID_SINGLE: { benefit_quantity: 1 },
    TIMES_CARD: { benefit_quantity: 2 },
    POINT_EXCHANGE: { config_json: { points_required: 1000, benefit_type: 'COUPON', coupon_id: null } },
  }
  draft.rule = { ...ruleDefaults, config_json: {}, ...byType[draft.activity.activity_type] }
  draft.tiers = []
}

/** A record's values for a form's fields, converted to the fields' types. Missing ones and null are left out. */
function fieldsOf<Fields extends object>(defaults: Fields, record: object): Partial<Fields> {
  const values = Object.entries(record)
    .filter(([field, value]) => field in defaults && value !== undefined && value !== null)
    .map(([field, value]) => [field, valueFor(field, defaults[field as keyof Fields], value)])
  return Object.fromEntries(values) as Partial<Fields>
}

function valueFor(field: string, example: unknown, value: unknown): unknown {
  if (field.endsWith('_time')) return Number(value) || null
  if (field === 'total_stock') return value === '' ? null : Number(value)
  if (typeof example === 'number') return Number(value)
  return typeof example === 'string' ? String(value) : value
}

/** More settings of a template that stay out of `config_json`: they are kept elsewhere in the draft, or of no use. */
const notKept = ['coupon_type', 'coupon_value', 'recharge_amount', 'gift_amount', 'gift_balance', 'recharge_tiers']

export function normalizeTemplate(template: MarketingTemplate, currentStoreId: number): ActivityDraft {
  const config: Record<string, unknown> = { ...template.template_config_json }
  if (config.coupon_type) config.discount_type = config.coupon_type
  if (config.coupon_value) config.discount_value = config.coupon_value
  if (config.recharge_amount) config.purchase_price = config.recharge_amount
  const isSetting = (key: string) => !(key in activityDefaults || key in ruleDefaults || notKept.includes(key))

  const draft = blankDraft()
  Object.assign(draft.activity, {
    activity_type: template.activity_type,
    activity_name: template.template_name,
    cover_image: template.cover_image || '',
    summary: template.description || '',
    content: template.usage_instructions || '',
    ...fieldsOf(activityDefaults, config),
  })
  Object.assign(draft.rule, fieldsOf(ruleDefaults, config), {
    config_json: Object.fromEntries(Object.entries(config).filter(([key]) => isSetting(key))),
  })
  const { sale_store_scope_type: sale, redeem_store_scope_type: redeem } = draft.activity
  const here = currentStoreId > 0 ? [currentStoreId] : []
  return {
    ...draft,
    template,
    editable: [...(template.editable_fields_json ?? [])],
    tiers: Array.isArray(config.recharge_tiers) ? config.recharge_tiers.map(tier => ({ ...tier })) : [],
    stores: {
      SALE: sale === 'SPECIFIED_STORES' ? here : [],
      REDEEM: redeem === 'SPECIFIED_STORES' ? [...here] : [],
    },
  }
}

export function draftOf(detail: MarketingActivityDetail): ActivityDraft {
  const draft = blankDraft()
  Object.assign(draft.activity, fieldsOf(activityDefaults, detail))
  Object.assign(draft.rule, fieldsOf(ruleDefaults, detail.rule ?? {}))
  for (const scope of detail.scopes ?? []) {
    const scene = marketingScopeScenes.find(({ key }) => key === scope.scope_scene)?.key
    const ids = scope.resource_ids.map(Number)
    if (scene && scope.resource_type === 'STORE') draft.stores[scene] = ids
    else if (scene && scope.resource_type in draft.resources[scene]) {
      draft.resources[scene][scope.resource_type as ResourceType] = ids
    } else draft.otherScopes.push(scope)
  }
  return {
    ...draft,
    id: detail.id,
    template: detail.template_snapshot?.template ?? null,
    editable: detail.template_snapshot?.editable_fields ?? [],
    tiers: (detail.recharge_tiers ?? []).map(tier => ({ ...tier })),
  }
}

export function addRechargeTier({ tiers }: ActivityDraft): void {
  tiers.push({ recharge_amount: '', gift_balance: '', status: 1, sort: tiers.length })
}

function buildScopes({ activity, stores, resources, otherScopes }: ActivityDraft): ActivityScope[] {
  const storeScopes = { SALE: activity.sale_store_scope_type, REDEEM: activity.redeem_store_scope_type }
  const scenes = marketingScopeScenes.map(({ key }) => key)
  return [
    ...scenes
      .filter(scene => storeScopes[scene] === 'SPECIFIED_STORES')
      .map(scene => ({ scope_scene: scene, resource_type: 'STORE', resource_ids: [...stores[scene]] })),
    ...scenes.flatMap(scene =>
      marketingScopeResources
        .map(({ key }) => ({ scope_scene: scene, resource_type: key, resource_ids: [...resources[scene][key]] }))
        .filter(({ resource_ids }) => resource_ids.length > 0),
    ),
    ...otherScopes,
  ]
}

export const updateOf = (draft: ActivityDraft): ActivityUpdate => ({
  activity: { ...draft.activity },
  rule: { ...draft.rule },
  scopes: buildScopes(draft),
  recharge_tiers: draft.activity.activity_type === 'RECHARGE' ? draft.tiers.map(tier => ({ ...tier })) : [],
})

/** The first thing that must be corrected before saving, with its field. The back-end checks the rest. */
export function complaintAbout({ activity, rule, stores, tiers }: ActivityDraft) {
  const { start_time, end_time, activity_type } = activity
  const { benefit_type, coupon_id } = rule.config_json
  const checks: [isWrong: boolean, field: string, text: string][] = [
    [!activity.activity_name.trim(), 'activity_name', '请输入活动名称'],
    [!!start_time && !!end_time && start_time >= end_time, 'start_time', '活动开始时间必须早于结束时间'],
    [activity.sale_store_scope_type === 'SPECIFIED_STORES' && !stores.SALE.length, 'SALE', '请选择销售门店'],
    [activity.redeem_store_scope_type === 'SPECIFIED_STORES' && !stores.REDEEM.length, 'REDEEM', '请选择核销门店'],
    [activity_type === 'POINT_EXCHANGE' && benefit_type === 'COUPON' && !coupon_id, 'coupon_id', '请选择积分兑换券'],
    [
      activity_type === 'RECHARGE' && !tiers.some(({ status }) => Number(status) === 1),
      'recharge_tiers',
      '请至少配置一个启用的充值档位',
    ],
  ]
  const wrong = checks.find(([isWrong]) => isWrong)
  return wrong && { field: wrong[1], text: wrong[2] }
}
