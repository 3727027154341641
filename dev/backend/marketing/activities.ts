import type {
  ActivityRechargeTier,
  ActivityRule,
  ActivitySaveRequest,
  ActivityScope,
  ActivityStatus,
  ActivityUpdate,
  LifecycleAction,
  MarketingActivity,
  MarketingActivityDetail,
  MarketingActivityOptions,
} from '../../../renderer/api/marketing'
import type { Account } from '../accounts/accounts'
import { catalogueOf, type Category } from '../catalogue/catalogue'
import { nextOfDay } from '../days'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'
import { assertAsInTemplate, assertSound } from './checks'

declare module '../state' {
  interface State {
    activities: ActivityRecord[]
  }
}

export interface ActivityRecord extends Omit<MarketingActivityDetail, 'status' | 'status_name' | 'sold_quantity'> {
  site_id: number
  /** The last step that somebody took; whether the activity runs also depends on the time. */
  stage: 'DRAFT' | 'PUBLISHED' | 'PAUSED' | 'ENDED' | 'CANCELLED'
  sold_quantity: number
  rule: ActivityRule
  scopes: ActivityScope[]
  recharge_tiers: ActivityRechargeTier[]
}

export const typeNames: Required<MarketingActivityOptions['activity_types']> = {
  DIRECT_DISCOUNT: '直接折扣',
  FULL_REDUCTION: '满减活动',
  PAID_SINGLE: '付费单次',
  TIMES_CARD: '次卡活动',
  COUPON: '优惠券',
  RECHARGE: '充值活动',
  POINT_EXCHANGE: '积分兑换',
}

const statusNames: Record<ActivityStatus, string> = {
  DRAFT: '草稿',
  SCHEDULED: '待开始',
  ACTIVE: '进行中',
  PAUSED: '已暂停',
  ENDED: '已结束',
  CANCELLED: '已取消',
}

export function statusOf({ stage, start_time, end_time }: ActivityRecord): ActivityStatus {
  const now = Date.now() / 1000
  if (stage === 'DRAFT' || stage === 'CANCELLED') return stage
  if (stage === 'ENDED' || (end_time && end_time <= now)) return 'ENDED'
  if (stage === 'PAUSED') return 'PAUSED'
  return start_time && start_time > now ? 'SCHEDULED' : 'ACTIVE'
}

const lifecycle: Record<LifecycleAction, { from: ActivityStatus[]; to: ActivityRecord['stage'] }> = {
  publish: { from: ['DRAFT'], to: 'PUBLISHED' },
  pause: { from: ['SCHEDULED', 'ACTIVE'], to: 'PAUSED' },
  resume: { from: ['PAUSED'], to: 'PUBLISHED' },
  end: { from: ['ACTIVE', 'PAUSED'], to: 'ENDED' },
  cancel: { from: ['DRAFT', 'SCHEDULED'], to: 'CANCELLED' },
}

const listKey = 'laundry_marketing_activity_list'

export function activityRoutes({ admin }: Routes, state: State) {
  const ofSite = ({ site_id }: Account) => state.activities.filter(activity => activity.site_id === site_id)
  const activityOf = (account: Account, id: number) => {
    const activity = ofSite(account).find(activity => activity.id === id)
    if (!activity) throw new Refusal('营销活动不存在')
    return activity
  }
  const optionsOf = ({ site_id }: Account): MarketingActivityOptions => {
    const { categories, services, washMethods, serviceLevels } = catalogueOf(state, site_id)
    const flat = (all: Category[]): Category[] => all.flatMap(one => [one, ...flat(one.children)])
    return {
      activity_types: typeNames,
      stores: state.stores.filter(store => store.site_id === site_id).map(({ id, store_name }) => ({ id, store_name })),
      service_categories: flat(categories).map(({ id, category_name }) => ({ id, category_name })),
      service_items: services.map(({ id, service_name }) => ({ id, service_name })),
      wash_methods: washMethods,
      service_levels: serviceLevels,
      member_levels: state.memberLevels
        .filter(level => level.site_id === site_id)
        .map(({ level_id, level_name }) => ({ id: level_id, level_name })),
      point_coupons: state.coupons
        .filter(coupon => coupon.site_id === site_id && coupon.status === 'ACTIVE')
        .map(({ id, coupon_name }) => ({ id, coupon_name })),
    }
  }

  admin.get('laundry/marketing_activity/options', [listKey, 'laundry_marketing_catalog'], ({ account }) =>
    optionsOf(account),
  )
  admin.get('laundry/marketing_activity', listKey, ({ account, query }) => {
    const page = pageOf(ofSite(account).reverse(), query)
    return { ...page, data: page.data.map(shownRow) }
  })
  admin.get('laundry/marketing_activity/:id', 'laundry_marketing_activity_info', ({ account, id }) =>
    shownDetail(activityOf(account, id)),
  )
  admin.post(
    'laundry/marketing_activity',
    'laundry_marketing_activity_add',
    ({ account, body: { template_id, ...asked } }: Call<ActivitySaveRequest>) => {
      const template = state.marketingTemplates.find(({ id }) => id === template_id)
      if (template_id && !template?.can_use) throw new Refusal('该模板尚未授权使用')
      assertSound(asked, optionsOf(account))
      if (template) assertAsInTemplate(asked, template)
      const id = Math.max(0, ...state.activities.map(activity => activity.id)) + 1
      state.activities.push({
        id,
        site_id: account.site_id,
        activity_code: nextOfDay(state, 'HD', Date.now() / 1000),
        stage: 'DRAFT',
        sold_quantity: 0,
        ...contentOf(asked),
        template_snapshot: template
          ? structuredClone({ template, editable_fields: template.editable_fields_json ?? [] })
          : null,
      })
      return { id }
    },
  )
  admin.put(
    'laundry/marketing_activity/:id',
    'laundry_marketing_activity_edit',
    ({ account, id, body }: Call<ActivityUpdate>) => {
      const activity = activityOf(account, id)
      if (!['DRAFT', 'SCHEDULED', 'PAUSED'].includes(statusOf(activity))) throw new Refusal('当前状态的活动不能编辑')
      if (body.activity?.activity_type !== activity.activity_type) throw new Refusal('活动类型不能修改')
      assertSound(body, optionsOf(account))
      if (activity.template_snapshot) {
        const { template, editable_fields } = activity.template_snapshot
        assertAsInTemplate(body, { ...template, editable_fields_json: editable_fields ?? [] })
      }
      Object.assign(activity, contentOf(body))
    },
  )

  const move = (action: LifecycleAction) => (call: Pick<Call, 'account' | 'id'>) => {
    const activity = activityOf(call.account, call.id)
    const status = statusOf(activity)
    const { from, to } = lifecycle[action]
    if (!from.includes(status)) throw new Refusal(`活动${statusNames[status]}，不能执行此操作`)
    if (action === 'publish' && activity.end_time && activity.end_time * 1000 <= Date.now()) {
      throw new Refusal('活动结束时间已过，请先修改活动时间')
    }
    activity.stage = to
  }
  const key = 'laundry_marketing_activity_'
  admin.post('laundry/marketing_activity/:id/publish', `${key}publish`, move('publish'))
  admin.post('laundry/marketing_activity/:id/pause', `${key}pause`, move('pause'))
  admin.post('laundry/marketing_activity/:id/resume', `${key}resume`, move('resume'))
  admin.post('laundry/marketing_activity/:id/end', `${key}end`, move('end'))
  admin.post('laundry/marketing_activity/:id/cancel', `${key}cancel`, move('cancel'))
}

/** Amounts have a fixed number of decimals, as in a database, however many were sent. */
const decimal = (value: string, digits = 2) => (Number(value) || 0).toFixed(digits)

const contentOf = ({ activity, rule, scopes, recharge_tiers }: ActivityUpdate) =>
  structuredClone({
    ...activity,
    rule: {
      ...rule,
      market_price: decimal(rule.market_price),
      purchase_price: decimal(rule.purchase_price),
      discount_value: decimal(rule.discount_value, 4),
      threshold_amount: decimal(rule.threshold_amount),
    },
    scopes,
    recharge_tiers: recharge_tiers.map(tier => ({
      ...tier,
      recharge_amount: decimal(tier.recharge_amount),
      gift_balance: decimal(tier.gift_balance),
    })),
  })

const shownDetail = (activity: ActivityRecord): MarketingActivityDetail => {
  const status = statusOf(activity)
  return { ...activity, status, status_name: statusNames[status] }
}

const shownRow = (activity: ActivityRecord): MarketingActivity => ({
  ...shownDetail(activity),
  ...{
    content: undefined,
    rule: undefined,
    scopes: undefined,
    recharge_tiers: undefined,
    template_snapshot: undefined,
  },
})
