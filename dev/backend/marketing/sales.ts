import type { MemberRechargeTier } from '../../../renderer/api/members'
import { catalogueOf } from '../catalogue/catalogue'
import { sum } from '../money'
import type { State } from '../state'
import type { CardOffer } from '../members/cards'
import { type ActivityRecord, statusOf, typeNames } from './activities'

/** The ids to which the activity is limited; without any there is no limit. */
const chosenIn = ({ scopes }: ActivityRecord, scene: 'SALE' | 'REDEEM', type: string) =>
  scopes
    .filter(({ scope_scene, resource_type }) => scope_scene === scene && resource_type === type)
    .flatMap(({ resource_ids }) => resource_ids.map(Number))

/** The stores to which an activity is limited; an empty list means all. */
const storesIn = (activity: ActivityRecord, scene: 'SALE' | 'REDEEM') =>
  activity[scene === 'SALE' ? 'sale_store_scope_type' : 'redeem_store_scope_type'] === 'ALL_STORES'
    ? []
    : chosenIn(activity, scene, 'STORE')

/** The activities that run in the store now and are open to this member. */
const runningIn = (state: State, storeId: number, memberId: number) => {
  const store = state.stores.find(({ id }) => id === storeId)
  const level = state.members.find(({ member_id }) => member_id === memberId)?.member_level
  return state.activities.filter(activity => {
    const stores = storesIn(activity, 'SALE')
    const isHere = activity.site_id === store?.site_id && (!stores.length || stores.includes(storeId))
    const levels = chosenIn(activity, 'SALE', 'MEMBER_LEVEL')
    const isForThem = !levels.length || levels.includes(Number(level))
    return isHere && isForThem && statusOf(activity) === 'ACTIVE'
  })
}

/** The cards that the store sells to this member, with how many can still be bought. */
export const cardsOnSale = (state: State, storeId: number, memberId: number): CardOffer[] =>
  runningIn(state, storeId, memberId)
    .filter(({ activity_type }) => activity_type === 'TIMES_CARD' || activity_type === 'PAID_SINGLE')
    .map(activity => cardOffer(state, activity, memberId))
    .filter(({ max_purchase_quantity }) => max_purchase_quantity > 0)

export function cardOffer(state: State, activity: ActivityRecord, memberId = 0): CardOffer {
  const { rule, per_order_limit, per_member_limit, total_stock, sold_quantity } = activity
  const bought = sum(
    state.cards
      .filter(card => card.member_id === memberId && card.activity_id === activity.id && !card.is_refunded)
      .map(card => card.purchase_quantity),
  )
  return {
    activity_id: activity.id,
    activity_name: activity.activity_name,
    activity_type_name: typeNames[activity.activity_type] ?? '',
    benefit_quantity: rule.benefit_quantity,
    market_price: rule.market_price,
    purchase_price: rule.purchase_price,
    include_extra: rule.include_extra === 1,
    allow_top_up: rule.allow_top_up === 1,
    valid_type: rule.valid_type,
    valid_days: rule.valid_days,
    valid_start_time: rule.valid_start_time ?? 0,
    valid_end_time: (rule.valid_type === 'FIXED_RANGE' ? rule.valid_end_time : activity.end_time) ?? 0,
    max_purchase_quantity: Math.min(
      per_order_limit,
      per_member_limit ? per_member_limit - bought : Infinity,
      total_stock === null ? Infinity : total_stock - sold_quantity,
    ),
    stores: storesIn(activity, 'REDEEM'),
    uses: usesOf(state, activity),
    plans: {
      service_item_id: chosenIn(activity, 'REDEEM', 'SERVICE_ITEM'),
      wash_method_id: chosenIn(activity, 'REDEEM', 'WASH_METHOD'),
      service_level_id: chosenIn(activity, 'REDEEM', 'SERVICE_LEVEL'),
    },
  }
}

/** How many uses of the card a garment of each category takes. */
export function usesOf(state: State, activity: ActivityRecord): Record<number, number> {
  const { site_id, rule } = activity
  const { category_uses } = rule.config_json
  if (category_uses && typeof category_uses === 'object') return { ...category_uses }
  const chosen = chosenIn(activity, 'REDEEM', 'SERVICE_CATEGORY')
  const ids = chosen.length ? chosen : catalogueOf(state, site_id).categories.map(({ id }) => id)
  return Object.fromEntries(ids.map(id => [id, rule.consume_quantity_per_item]))
}

/** The recharge tiers, with their gifts, that are offered to this member. */
export const rechargeTiersIn = (
  state: State,
  storeId: number,
  memberId = 0,
): (MemberRechargeTier & { activity_id: number })[] =>
  runningIn(state, storeId, memberId).flatMap(activity =>
    activity.recharge_tiers.flatMap(({ recharge_amount, gift_balance, status }, at) =>
      status === 1 ? { tier_id: activity.id * 100 + at, activity_id: activity.id, recharge_amount, gift_balance } : [],
    ),
  )

export function countSale(state: State, activityId: number, quantity: number): void {
  const activity = state.activities.find(({ id }) => id === activityId)
  if (activity) activity.sold_quantity += quantity
}
