import type { EligibleEntitlement } from '../../../renderer/api/catalogue'
import type { MemberCard } from '../../../renderer/api/members'
import { catalogueOf, pathTo } from '../catalogue/catalogue'
import { type Routes } from '../frame'
import { memberOf } from './members'
import { cents, yuan } from '../money'
import type { State } from '../state'
import { storeOf } from '../stores/stores'

declare module '../state' {
  interface State {
    cards: CardRecord[]
  }
}

/** A number of uses that a member has bought. */
export interface CardRecord extends Pick<
  MemberCard,
  'id' | 'entitlement_no' | 'activity_name' | 'total_quantity' | 'remaining_quantity' | 'effective_at' | 'expire_at'
> {
  member_id: number
  /** Where it is taken; none: in every store. */
  stores: number[]
  /** What a garment takes, by the categories that the card is for; a sub-category goes before the one above it. */
  uses: Record<number, number>
  /** What the member paid for one use. */
  use_amount: string
  include_extra: boolean
  /** Extras may be paid on top. */
  allow_top_up: boolean
}

export function cardRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/order/eligible-entitlements', 'laundry_order_add', ({ account, query }) => {
    const member = memberOf(state, account, Number(query.member_id))
    const store = storeOf(state, account, Number(query.store_id))
    const { services, categories } = catalogueOf(state, store.site_id)
    const service = services.find(({ id }) => id === Number(query.service_item_id))
    const path = pathTo(categories, service?.category_id ?? 0)
    return state.cards
      .filter(({ member_id }) => member_id === member.member_id)
      .flatMap(card => cardTerms(card, store.id, path, query.has_extra === '1') ?? [])
  })
}

/** On what terms the card pays for a garment of the category at the end of `path`; null: not at all. */
export function cardTerms(
  card: CardRecord,
  storeId: number,
  path: number[],
  hasExtras: boolean,
): EligibleEntitlement | null {
  const now = Date.now() / 1000
  const category = path.findLast(id => card.uses[id])
  const uses = category ? (card.uses[category] ?? 0) : 0
  const isTaken = !card.stores.length || card.stores.includes(storeId)
  const isValid = card.effective_at <= now && (!card.expire_at || card.expire_at > now)
  if (!uses || uses > card.remaining_quantity || !isTaken || !isValid) return null
  if (hasExtras && !card.include_extra && !card.allow_top_up) return null
  return {
    id: card.id,
    activity_name: card.activity_name,
    remaining_quantity: card.remaining_quantity,
    consume_quantity: uses,
    allocated_amount: yuan(uses * cents(card.use_amount)),
    include_extra: card.include_extra,
    allow_top_up: card.allow_top_up,
    expire_at: card.expire_at,
  }
}
