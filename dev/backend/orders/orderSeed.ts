import type { Account } from '../accounts/accounts'
import { catalogueOf } from '../catalogue/catalogue'
import { priceOrder } from '../catalogue/pricing'
import { nextOfDay, startOfDay } from '../days'
import { leastBalance } from '../members/balance'
import { cardUse } from '../members/cards'
import { memberPercent } from '../members/members'
import { cents, sum, yuan } from '../money'
import type { State } from '../state'
import { usualItem } from './addOrder'
import { type ChosenGarment, chosenGarment } from './chosenGarments'
import { addHold } from './holds'
import { bookOrder } from './orderCreation'
import { itemCode } from './orderLines'
import type { Order } from './orders'
import { advance, paymentNo, type Progress } from './progress'

const hour = 3600
const day = 24 * hour

/** Stages of the seeded orders, by age in days; they are repeated in this order. */
const progress = (
  [
    [1, 'paid new online factory paid partly abnormal factory racking ready new paid cancelled paid'],
    [3, 'ready factory factory racking ready done owing factory ready refunded done abnormal racking factory'],
    [7, 'done ready done owing done ready done factory done done returned done ready done'],
    [15, `${'done done done later '.repeat(8)}done done ready returned owing cancelled refunded`],
  ] as const
).map(([days, how]) => ({ days, how: how.split(' ') as Progress[] }))

/** How many orders each store takes on a working day. */
const usual: Record<number, number> = { 11: 7, 21: 8, 22: 5, 23: 3 }

/** Adds orders of half a year; those of the last days are in all kinds of states. */
export function seedOrders(state: State): void {
  state.orders = []
  state.holds = []
  state.orderSettings = new Map()
  seedSite(state, 'single-owner', [11])
  seedSite(state, 'chain-owner', [21, 22, 23])
  state.orders.unshift(...earlierWeeks(state))
}

/** Fills the earlier weeks with copies of the last but one. */
function earlierWeeks(state: State): Order[] {
  const today = startOfDay(Date.now() / 1000)
  const joined = new Map(state.members.map(({ member_id, create_time }) => [member_id, create_time]))
  const week = state.orders
    .filter(({ create_time }) => create_time >= today - 14 * day && create_time < today - 7 * day)
    .filter(({ order_status }) => order_status === 'COMPLETED' || order_status === 'CANCELLED')
  return Array.from({ length: 24 }, (_, at) => (24 - at) * 7 * day)
    .flatMap(before => week.map(order => ({ order, before })))
    .filter(({ order, before }) => order.create_time - before >= (joined.get(order.member_id) ?? 0))
    .map(({ order, before }, at) => again(order, at + 1, nextOfDay(state, 'LD', order.create_time - before), before))
}

/** A copy of an order, moved back by `before` seconds. */
function again(order: Order, id: number, order_no: string, before: number): Order {
  const itemId = (former = 0) => former && id * 1000 + (former % 1000)
  const payment_no = paymentNo(id)
  return {
    ...order,
    id,
    order_no,
    create_time: order.create_time - before,
    last_pay_time: order.last_pay_time && order.last_pay_time - before,
    picked_up_at: order.picked_up_at && order.picked_up_at - before,
    items: order.items.map(item => ({
      ...item,
      id: itemId(item.id),
      item_code: itemCode(itemId(item.id)),
      images: [],
    })),
    payments: order.payments.map(payment => ({ ...payment, payment_no, pay_time: payment.pay_time - before })),
    refunds: order.refunds.map(refund => ({ ...refund, id, payment_no, refund_time: refund.refund_time - before })),
    discounts: order.discounts.map(discount => ({ ...discount, order_item_id: itemId(discount.order_item_id) })),
    timeline: order.timeline.map(event => ({
      ...event,
      order_item_id: itemId(event.order_item_id),
      create_time: event.create_time - before,
    })),
  }
}

function seedSite(state: State, username: string, stores: number[]): void {
  const account = state.accounts.find(one => one.username === username)
  if (!account) throw new Error(`no account ${username}`)
  const now = Date.now() / 1000
  const customerAt = regulars(state, account)
  const garmentsAt = new Map(stores.map(store => [store, wardrobes(state, account, store)]))

  for (const [at, { store_id, time }] of orderTimes(stores, now).entries()) {
    const { percent, ...customer } = customerAt(at, time)
    const brought = garmentsAt.get(store_id)?.(at, percent) ?? []
    // The weeks before are copies of an older one, in which no card and no balance was used.
    const isThisWeek = now - time < 7 * day
    const garments = isThisWeek ? withCard(state, customer.member_id, store_id, brought) : brought
    const order = bookOrder(
      state,
      account,
      {
        order_source: 'POS',
        fulfillment_type: 'STORE',
        member_coupon_id: 0,
        ...customer,
        store_id,
        remark: at % 29 ? '' : '顾客出差，周末来取',
      },
      priceOrder(garments),
      { hasMemberPrice: percent !== 100 },
      time,
    )
    // Every third order has photos.
    for (const garment of at % 3 ? [] : order.items) {
      garment.images = [
        {
          id: garment.id,
          att_id: garment.id,
          image_url: garment.service_image,
          image_type: 'RECEIVE',
          create_time: order.create_time + 90,
        },
      ]
    }
    const how = progress.find(({ days }) => now - time < days * day)?.how ?? []
    const stage = how[at % how.length] ?? 'done'
    const isFromBalance = stage === 'done' && isThisWeek && canPayFromBalance(state, order)
    advance(state, account, order, isFromBalance ? 'fromBalance' : stage)
  }

  for (const [at, hoursAgo] of [98, 50, 27, 3, 1].entries()) {
    const store_id = stores[at % stores.length] ?? 0
    const { percent, ...customer } = customerAt(at + 1, now)
    const garments = garmentsAt.get(store_id)?.(at + 70, percent) ?? []
    addHold(
      state,
      account,
      {
        ...customer,
        store_id,
        estimated_amount: yuan(sum(garments.map(({ cell }) => cents(cell.sale_price)))),
        draft: {
          remark: at % 2 ? '顾客去停车，稍后回来' : '',
          items: garments.map(({ ordered, service, attribute_ids }) => ({
            ...ordered,
            service_name: service.service_name,
            attribute_ids,
          })),
        },
      },
      now - hoursAgo * hour,
    )
  }
}

/** Pays with the customer's card for the first garment that it accepts. */
function withCard<Garment extends ChosenGarment>(state: State, memberId: number, storeId: number, brought: Garment[]) {
  for (const card of state.cards.filter(({ member_id }) => member_id === memberId)) {
    for (const [at, garment] of brought.entries()) {
      const use = cardUse(card, storeId, { plan: garment.ordered, path: garment.path, hasExtras: false })
      if (!use) continue
      const entitlement_redemption_key = `${card.entitlement_no}-${card.remaining_quantity}`
      const ordered = { ...garment.ordered, entitlement_id: card.id, entitlement_redemption_key }
      return brought.with(at, { ...garment, ordered, card: use })
    }
  }
  return brought
}

/** Whether the member's balance was high enough from the time of the order on. Later recharges don't count. */
function canPayFromBalance(state: State, { member_id, create_time, payable_amount, paid_amount }: Order): boolean {
  const member = state.members.find(member => member.member_id === member_id)
  const due = cents(payable_amount) - cents(paid_amount)
  return due > 0 && member !== undefined && leastBalance(state, member, create_time) >= due
}

/** When the stores took their orders: from 8:30 to 20:30 in Shanghai, and more at weekends. */
function orderTimes(stores: number[], now: number): { store_id: number; time: number }[] {
  return Array.from({ length: 15 }, (_, at) => startOfDay(now) - (14 - at) * day)
    .flatMap(date =>
      stores.flatMap(store_id => {
        const isWeekend = [0, 6].includes(new Date((date + 8 * hour) * 1000).getUTCDay())
        const count = Math.round((usual[store_id] ?? 0) * (isWeekend ? 1.5 : 1))
        const every = (12 * hour) / count
        return Array.from({ length: count }, (_, at) => ({
          store_id,
          time: Math.floor(date + 8.5 * hour + (at + (store_id % 10) / 10) * every),
        }))
      }),
    )
    .filter(({ time }) => time < now - 600)
    .sort((one, other) => one.time - other.time)
}

const guests = ['散客', '赵女士', '钱先生', '散客', '孙阿姨']

/** The customers of the seeded orders. Every third one is a guest, and so are members before they registered. */
function regulars(state: State, account: Account) {
  const members = state.members
    .filter(({ site_id, nickname }) => site_id === account.site_id && nickname)
    .map(member => ({ member, percent: memberPercent(state, account, member.member_id) }))
  return (at: number, time: number) => {
    const regular = at % 3 ? members[(at * 7) % members.length] : undefined
    if (!regular || regular.member.create_time > time) {
      return {
        member_id: 0,
        customer_name: guests[at % guests.length] ?? '',
        customer_mobile: `136${String((at * 9973) % 100_000_000).padStart(8, '0')}`,
        percent: 100,
      }
    }
    const { member_id, nickname, mobile } = regular.member
    return { member_id, customer_name: nickname, customer_mobile: mobile, percent: regular.percent }
  }
}

/** What customers bring, one to four garments at their usual price; shirts more often than wedding dresses. */
function wardrobes(state: State, account: Account, storeId: number) {
  const catalogue = catalogueOf(state, account.site_id)
  const popular = catalogue.services.filter((_, at) => at % 6 === 0)
  const offered = popular.flatMap(service => usualItem(service, storeId) ?? [])
  const ofType = (type: string) => catalogue.attributes.filter(({ attr_type }) => attr_type === type)
  const [colours, stains] = [ofType('color'), ofType('stain')]
  const priced = new Map<string, ChosenGarment>()

  return (at: number, percent: number | string) =>
    Array.from({ length: 1 + (at % 4) }, (_, next) => {
      const chosen = offered[Math.floor((((at * 37 + next * 53) % 101) ** 2 / 10_201) * offered.length)]
      const colour = colours[(at + next * 3) % colours.length]
      const stain = (at + next) % 5 ? undefined : stains[at % stains.length]
      if (!chosen || !colour) throw new Error('nothing is offered')
      const ordered = { ...chosen, color: colour.attr_name, defect_snapshot: stain ? { stain: [stain] } : null }
      const key = `${chosen.service_item_id} ${percent}`
      const known = priced.get(key) ?? chosenGarment(catalogue, { storeId, percent }, ordered)
      priced.set(key, known)
      return { ...known, ordered, attribute_ids: { color: [colour.id], ...(stain && { stain: [stain.id] }) } }
    })
}
