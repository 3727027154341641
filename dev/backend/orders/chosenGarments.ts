import type {
  CatalogExtra,
  CatalogPriceRule,
  CatalogService,
  EligibleEntitlement,
} from '../../../renderer/api/catalogue'
import type { OrderCreatePayload, OrderItemPayload } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { type Buyer, type Catalogue, catalogueOf, pathTo, pricedService } from '../catalogue/catalogue'
import { Refusal } from '../frame'
import { cardUse } from '../members/cards'
import { memberPercent } from '../members/members'
import type { State } from '../state'
import { storeOf } from '../stores/stores'

/** A garment of a new order, with the catalogue's records for its ids. */
export interface ChosenGarment {
  ordered: OrderItemPayload
  service: CatalogService
  variantName: string
  cell: CatalogPriceRule
  extras: CatalogExtra[]
  card?: EligibleEntitlement
  /** Ids of the service's category and those above it. */
  path: number[]
}

export function chosenGarments(state: State, account: Account, order: OrderCreatePayload): ChosenGarment[] {
  const store = storeOf(state, account, order.store_id)
  if (store.status !== 1) throw new Refusal('门店已停用，不能开单')
  if (!order.items?.length) throw new Refusal('请先添加衣物')
  const catalogue = catalogueOf(state, store.site_id)
  const buyer = { storeId: store.id, percent: memberPercent(state, account, order.member_id) }
  const garments = order.items.map(ordered => {
    const garment = chosenGarment(catalogue, buyer, ordered)
    return ordered.entitlement_id ? { ...garment, card: cardFor(state, order, garment) } : garment
  })
  refuseOverdrawnCards(garments)
  return garments
}

/** Looks up the ids of an ordered garment in the catalogue. */
export function chosenGarment(catalogue: Catalogue, buyer: Buyer, ordered: OrderItemPayload): ChosenGarment {
  const item = catalogue.services.find(({ id, status }) => id === ordered.service_item_id && status === 1)
  const service = item && pricedService(catalogue, item, buyer)
  const variant = service?.variants.find(({ id }) => id === ordered.variant_id)
  const cell = variant?.price_matrix.find(
    ({ wash_method_id, service_level_id }) =>
      wash_method_id === ordered.wash_method_id && service_level_id === ordered.service_level_id,
  )
  const extras = service?.extras.filter(({ id }) => ordered.extra_ids.includes(id)) ?? []
  if (!service || !variant || !cell || extras.length !== ordered.extra_ids.length) {
    throw new Refusal(`“${item?.service_name ?? '衣物'}”的服务配置已变化，请刷新价目表后重新选择`)
  }
  const path = pathTo(catalogue.categories, service.category_id)
  return { ordered, service, variantName: variant.variant_name, cell, extras, path }
}

function cardFor(state: State, order: OrderCreatePayload, { ordered, extras, path }: ChosenGarment) {
  const card = state.cards.find(
    ({ id, member_id }) => id === ordered.entitlement_id && member_id === order.member_id && member_id,
  )
  const use = card && cardUse(card, order.store_id, { plan: ordered, path, hasExtras: extras.length > 0 })
  if (!use) throw new Refusal('卡项已用完、过期或不适用于所选衣物，请重新选择')
  return use
}

/** Each garment was checked against the card as it was before the order; together they may overdraw it. */
function refuseOverdrawnCards(garments: ChosenGarment[]): void {
  const taken = new Map<number, number>()
  for (const { card } of garments) {
    if (!card) continue
    const uses = (taken.get(card.id) ?? 0) + card.consume_quantity
    if (uses > card.remaining_quantity) throw new Refusal(`“${card.activity_name}”剩余次数不足，请重新选择卡项`)
    taken.set(card.id, uses)
  }
}
