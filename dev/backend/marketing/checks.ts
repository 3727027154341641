import type {
  ActivityRechargeTier,
  ActivityRule,
  ActivityUpdate,
  MarketingActivityOptions,
  MarketingTemplate,
} from '../../../renderer/api/marketing'
import { Refusal } from '../frame'
import { readCents } from '../money'

const demand = (isMet: unknown, complaint: string) => {
  if (!isMet) throw new Refusal(complaint)
}
const isAbove0 = (amount: unknown) => (readCents(amount) ?? 0) > 0

/** What the program leaves to the back-end: amounts, tiers, periods and foreign stores. */
export function assertSound(
  { activity, rule, scopes, recharge_tiers }: ActivityUpdate,
  options: MarketingActivityOptions,
) {
  demand(activity?.activity_name?.trim(), '请输入活动名称')
  demand(options.activity_types[activity.activity_type], '活动类型无效')
  const { start_time, end_time, activity_type: type } = activity
  demand(!start_time || !end_time || start_time < end_time, '活动开始时间必须早于结束时间')
  demand(readCents(rule.market_price) !== null, '展示原价格式错误')
  if (type === 'PAID_SINGLE' || type === 'TIMES_CARD') {
    demand(isAbove0(rule.purchase_price), '活动购买价必须大于 0')
    demand(rule.benefit_quantity >= (type === 'TIMES_CARD' ? 2 : 1), '权益次数无效')
  }
  if (type === 'DIRECT_DISCOUNT' || type === 'FULL_REDUCTION' || type === 'COUPON') assertDiscount(rule)
  if (type === 'RECHARGE') assertTiers(recharge_tiers)
  assertValidity(rule)
  for (const { resource_type, resource_ids } of scopes) {
    if (resource_type !== 'STORE') continue
    const known = options.stores.map(({ id }) => id)
    demand(resource_ids.length && resource_ids.every(id => known.includes(Number(id))), '所选门店不属于当前站点')
  }
}

function assertDiscount({ discount_type, discount_value, threshold_amount, max_discount_amount }: ActivityRule): void {
  const value = Number(discount_value)
  demand(/^\d+(\.\d{1,4})?$/.test(discount_value) && value > 0, '优惠值必须大于 0')
  demand(discount_type !== 'PERCENT' || value <= 100, '百分比优惠值不能超过 100')
  demand(readCents(threshold_amount) !== null, '优惠门槛格式错误')
  demand(!max_discount_amount || isAbove0(max_discount_amount), '最高优惠必须大于 0')
}

function assertTiers(tiers: ActivityRechargeTier[]): void {
  demand(
    tiers.some(({ status }) => status === 1),
    '请至少配置一个启用的充值档位',
  )
  demand(
    tiers.every(tier => isAbove0(tier.recharge_amount) && readCents(tier.gift_balance) !== null),
    '充值档位金额格式错误',
  )
  demand(new Set(tiers.map(tier => readCents(tier.recharge_amount))).size === tiers.length, '充值档位金额不能重复')
}

function assertValidity({ valid_type, valid_days, valid_start_time: start, valid_end_time: end }: ActivityRule): void {
  demand(valid_type !== 'AFTER_RECEIVE' || valid_days > 0, '有效天数必须大于 0')
  demand(valid_type !== 'FIXED_RANGE' || (start && end && start < end), '权益开始时间必须早于结束时间')
}

/** Other names that templates use for an activity's fields. */
const otherNames = { coupon_type: 'discount_type', coupon_value: 'discount_value', recharge_amount: 'purchase_price' }

/** Refuses changes to fields that the template doesn't open for editing. */
export function assertAsInTemplate(
  { activity, rule }: ActivityUpdate,
  { activity_type, template_config_json, editable_fields_json }: MarketingTemplate,
): void {
  demand(activity.activity_type === activity_type, '活动类型由模板锁定')
  const config = { ...template_config_json }
  for (const [other, field] of Object.entries(otherNames)) if (config[other]) config[field] = config[other]
  const sent = { ...activity, ...rule } as Record<string, unknown>
  for (const [field, value] of Object.entries(config)) {
    if (!(field in sent) || field === 'config_json' || editable_fields_json?.includes(field)) continue
    demand(plain(sent[field]) === plain(value), '模板锁定的字段不能修改')
  }
}

/** Amounts count as equal whether they are numbers or texts, and with any number of decimals. */
const plain = (value: unknown) => {
  const text = String(value ?? '')
  return /^\d+(\.\d+)?$/.test(text) ? Number(text) : text
}
