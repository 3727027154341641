import type { EligibleEntitlement } from '../../../renderer/api/catalogue'
import type {
  MemberCard,
  MemberCardActivation,
  MemberCardOption,
  MemberCardRefund,
} from '../../../renderer/api/members'
import type { OrderItemPayload } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { catalogueOf, pathTo } from '../catalogue/catalogue'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { cardsOnSale, countSale } from '../marketing/sales'
import { cents, yuan } from '../money'
import { once } from '../once'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { memberOf, type MemberRecord } from './members'
import { offlinePayTypes } from './recharges'

declare module '../state' {
  interface State {
    cards: CardRecord[]
  }
}

/** What a card can be used for. */
interface CardTerms {
  /** How many uses a garment takes, by category. A sub-category counts before the one above it. */
  uses: Record<number, number>
  /** Wash methods, levels and services that the card is limited to; an empty list sets no limit. */
  plans: Record<keyof WashPlan, number[]>
  include_extra: boolean
  /** Extras that the card doesn't include may be paid separately. */
  allow_top_up: boolean
  /** The stores that accept the card; none: all stores. */
  stores: number[]
}

export type WashPlan = Pick<OrderItemPayload, 'service_item_id' | 'wash_method_id' | 'service_level_id'>

export type CardOffer = Omit<MemberCardOption, 'redeem_store_scope_type'> & CardTerms

/** A card that a member has bought, on the terms of that day. */
export interface CardRecord
  extends
    CardTerms,
    Pick<
      MemberCard,
      | 'id'
      | 'entitlement_no'
      | 'activity_name'
      | 'activity_type_name'
      | 'total_quantity'
      | 'remaining_quantity'
      | 'effective_at'
      | 'expire_at'
      | 'purchase_store_name'
      | 'pay_type_name'
    > {
  member_id: number
  activity_id: number
  purchase_quantity: number
  paid_amount: string
  sold_at: number
  is_refunded: boolean
}

export function cardRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/order/eligible-entitlements', 'laundry_order_add', ({ account, query }) => {
    const member = memberOf(state, account, Number(query.member_id))
    const store = storeOf(state, account, Number(query.store_id))
    const { services, categories } = catalogueOf(state, store.site_id)
    const service = services.find(({ id }) => id === Number(query.service_item_id))
    const path = pathTo(categories, service?.category_id ?? 0)
    const plan = {
      service_item_id: Number(query.service_item_id),
      wash_method_id: Number(query.wash_method_id),
      service_level_id: Number(query.service_level_id),
    }
    return state.cards
      .filter(({ member_id }) => member_id === member.member_id)
      .flatMap(card => cardUse(card, store.id, { plan, path, hasExtras: query.has_extra === '1' }) ?? [])
  })
  admin.get('laundry/member/:id/card', 'laundry_member_card_list', ({ account, id, query }) => {
    const { member_id } = memberOf(state, account, id)
    const cards = state.cards
      .filter(card => card.member_id === member_id)
      .sort((one, other) => other.sold_at - one.sold_at)
    const page = pageOf(cards, query)
    return { ...page, data: page.data.map(shownCard) }
  })
  admin.get('laundry/member/:id/card/options', 'laundry_member_card_options', ({ account, id, query }) => {
    const { member_id } = memberOf(state, account, id)
    const store = storeOf(state, account, Number(query.store_id))
    return cardsOnSale(state, store.id, member_id).map(({ stores, ...offer }): MemberCardOption => ({
      ...offer,
      redeem_store_scope_type: stores.length ? 'SELECTED_STORES' : 'ALL_STORES',
    }))
  })
  admin.post(
    'laundry/member/:id/card',
    'laundry_member_card_activate',
    ({ account, id, body }: Call<MemberCardActivation>) =>
      once(state, body.request_id, [id, body], () => sell(state, account, memberOf(state, account, id), body)),
  )
  admin.post(
    'laundry/member/:id/card/:cardId/refund',
    'laundry_member_card_refund',
    ({ account, id, params, body }: Call<MemberCardRefund>) =>
      once(state, body.request_id, [id, params.cardId, body], () => {
        const { member_id } = memberOf(state, account, id)
        const card = state.cards.find(one => one.id === Number(params.cardId) && one.member_id === member_id)
        storeOf(state, account, body.store_id)
        if (!card || !isWhole(card)) throw new Refusal('仅支持完整未使用的线下售卡订单退款')
        if (!body.reason?.trim()) throw new Refusal('请填写退款原因')
        if (body.confirmed !== true) throw new Refusal('请先确认线下款项已经退回')
        card.remaining_quantity = 0
        card.is_refunded = true
        countSale(state, card.activity_id, -card.purchase_quantity)
      }),
  )
}

function sell(state: State, account: Account, member: MemberRecord, asked: MemberCardActivation): void {
  const store = storeOf(state, account, asked.store_id)
  const offer = cardsOnSale(state, store.id, member.member_id).find(one => one.activity_id === asked.activity_id)
  if (member.status !== 1) throw new Refusal('会员已停用，不能开通卡项')
  if (!offer) throw new Refusal('该卡项活动已结束，请重新选择')
  if (!Number.isInteger(asked.purchase_quantity) || asked.purchase_quantity < 1) throw new Refusal('购买份数须为整数')
  if (asked.purchase_quantity > offer.max_purchase_quantity) {
    throw new Refusal(`本次最多可购买 ${offer.max_purchase_quantity} 份`)
  }
  if (!offlinePayTypes[asked.pay_type]) throw new Refusal('请选择收款方式')
  if (asked.confirmed !== true) throw new Refusal('请先确认门店已实际收到款项')
  addCard(state, member, offer, { ...asked, store_name: store.store_name })
}

type Sale = Pick<MemberCardActivation, 'purchase_quantity' | 'pay_type'> & { store_name: string }

/** Adds one card with all the uses that were bought. */
export function addCard(
  state: State,
  member: MemberRecord,
  offer: CardOffer,
  { purchase_quantity, pay_type, store_name }: Sale,
  now = Date.now() / 1000,
): CardRecord {
  const id = state.cards.length + 1
  const sold_at = Math.floor(now)
  const total = purchase_quantity * offer.benefit_quantity
  const card: CardRecord = {
    id,
    member_id: member.member_id,
    activity_id: offer.activity_id,
    purchase_quantity,
    activity_name: offer.activity_name,
    activity_type_name: offer.activity_type_name,
    uses: offer.uses,
    plans: offer.plans,
    include_extra: offer.include_extra,
    allow_top_up: offer.allow_top_up,
    stores: offer.stores,
    entitlement_no: `KQ${String(id).padStart(8, '0')}`,
    total_quantity: total,
    remaining_quantity: total,
    paid_amount: yuan(purchase_quantity * cents(offer.purchase_price)),
    purchase_store_name: store_name,
    pay_type_name: offlinePayTypes[pay_type] ?? '',
    is_refunded: false,
    sold_at,
    effective_at: offer.valid_type === 'FIXED_RANGE' ? offer.valid_start_time : sold_at,
    expire_at: offer.valid_type === 'AFTER_RECEIVE' ? sold_at + offer.valid_days * 86_400 : offer.valid_end_time,
  }
  state.cards.push(card)
  countSale(state, offer.activity_id, purchase_quantity)
  return card
}

const isWhole = (card: CardRecord) => !card.is_refunded && card.remaining_quantity === card.total_quantity

const shownCard = (card: CardRecord): MemberCard => ({
  ...card,
  locked_quantity: 0,
  availability_status_name: availability(card),
  status_name: card.is_refunded ? '已退款' : '正常',
  order: { paid_amount: card.paid_amount },
  total_allocated_amount: card.paid_amount,
  can_refund: isWhole(card),
})

function availability({ is_refunded, remaining_quantity, effective_at, expire_at }: CardRecord): string {
  const now = Date.now() / 1000
  if (is_refunded) return '已退款'
  if (!remaining_quantity) return '已用完'
  if (effective_at > now) return '未生效'
  return expire_at && expire_at <= now ? '已过期' : '可使用'
}

/** How the card pays for a garment whose category is at the end of `path`; null if it can't. */
export function cardUse(
  card: CardRecord,
  storeId: number,
  { plan, path, hasExtras }: { plan: WashPlan; path: number[]; hasExtras: boolean },
): EligibleEntitlement | null {
  const now = Date.now() / 1000
  const category = path.findLast(id => card.uses[id])
  const uses = category ? (card.uses[category] ?? 0) : 0
  const isAccepted = !card.stores.length || card.stores.includes(storeId)
  const isValid = card.effective_at <= now && (!card.expire_at || card.expire_at > now)
  const fitsPlan = Object.entries(card.plans).every(
    ([part, ids]) => !ids.length || ids.includes(plan[part as keyof WashPlan]),
  )
  if (!uses || uses > card.remaining_quantity || !isAccepted || !isValid || !fitsPlan) return null
  if (hasExtras && !card.include_extra && !card.allow_top_up) return null
  return {
    id: card.id,
    activity_name: card.activity_name,
    remaining_quantity: card.remaining_quantity,
    consume_quantity: uses,
    allocated_amount: yuan(Math.floor((uses * cents(card.paid_amount)) / card.total_quantity)),
    include_extra: card.include_extra,
    allow_top_up: card.allow_top_up,
    expire_at: card.expire_at,
  }
}
