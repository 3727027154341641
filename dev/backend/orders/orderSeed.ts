import type { OrderItemPayload } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { catalogueOf } from '../catalogue/catalogue'
import { linesFor } from '../conveyors/conveyors'
import { cents, sum, yuan } from '../money'
import { cancelOrder, succeed } from './cancellation'
import { addHold } from './holds'
import { createOrder } from './orderCreation'
import type { Order, Refund } from './orders'
import { recordPayments } from './payments'
import { complete } from './pickup'
import { markReady } from './readying'
import type { State } from '../state'

const hour = 3600

/** How far the orders have come, the newest first. */
const progress =
  'new paid new paid partly factory paid paid abnormal factory racking paid cancelled racking ready owing ready factory refunded ready racking done ready owing done factory done ready done abnormal done owing done done done returned done done cancelled done'.split(
    ' ',
  )

export function seedOrders(state: State): void {
  state.orders = []
  state.holds = []
  state.orderSettings = new Map()
  seedSite(state, 'single-owner', [11])
  seedSite(state, 'chain-owner', [21, 22, 21, 23])
}

/** Orders of the last days in every state, and a few baskets that were put aside. */
function seedSite(state: State, username: string, stores: number[]): void {
  const account = state.accounts.find(one => one.username === username)
  if (!account) throw new Error(`no account ${username}`)
  const times = openingTimes(progress.length)
  for (const [at, how] of [...progress.entries()].reverse()) {
    const order = createOrder(
      state,
      account,
      {
        order_source: 'POS',
        fulfillment_type: 'STORE',
        member_coupon_id: 0,
        ...customerAt(state, account, at),
        store_id: storeAt(stores, at),
        remark: at % 9 ? '' : '顾客出差，周末来取',
        items: garmentsAt(state, account, storeAt(stores, at), at).map(({ item }) => item),
      },
      times[at],
    )
    for (const step of steps[how] ?? []) step(order, state, account)
  }

  const now = Date.now() / 1000
  for (const [at, hoursAgo] of [98, 50, 27, 3, 1].entries()) {
    const garments = garmentsAt(state, account, storeAt(stores, at), at + 70)
    const items = garments.map(({ item, service_name, attribute_ids }) => ({ ...item, service_name, attribute_ids }))
    addHold(
      state,
      account,
      {
        ...customerAt(state, account, at + 1),
        store_id: storeAt(stores, at),
        estimated_amount: yuan(sum(garments.map(({ price }) => cents(price)))),
        draft: { remark: at % 2 ? '顾客去停车，稍后回来' : '', items },
      },
      now - hoursAgo * hour,
    )
  }
}

const storeAt = (stores: number[], at: number) => stores[at % stores.length] ?? 0

/** When a store was open, back from now. */
function openingTimes(count: number): number[] {
  const times: number[] = []
  for (let time = Date.now() / 1000 - 600; times.length < count; time -= 1.6 * hour) {
    const hours = new Date(time * 1000).getHours()
    if (hours >= 8 && hours < 21) times.push(time)
  }
  return times
}

/** Every third is a guest. */
function customerAt(state: State, { site_id }: Account, at: number) {
  const members = state.members.filter(member => member.site_id === site_id && member.nickname)
  const member = at % 3 ? members[(at * 7) % members.length] : undefined
  return {
    member_id: member?.member_id ?? 0,
    customer_name: member?.nickname ?? (at % 2 ? '散客' : '赵女士'),
    customer_mobile: member?.mobile ?? `1360000${String(at * 97).padStart(4, '0')}`,
  }
}

/** One to four garments at their usual price. */
function garmentsAt(state: State, { site_id }: Account, storeId: number, at: number) {
  const { services, attributes } = catalogueOf(state, site_id)
  const offered = services.flatMap(({ id, service_name, variants: [variant] }) => {
    const cell = variant?.prices.find(({ is_default }) => is_default)
    return variant && cell && variant.stores.includes(storeId) ? [{ id, service_name, variant, cell }] : []
  })
  const ofType = (type: string) => attributes.filter(({ attr_type }) => attr_type === type)
  return Array.from({ length: 1 + (at % 4) }, (_, next) => {
    const chosen = offered[(at * 37 + next * 53) % offered.length]
    const colour = ofType('color')[(at + next * 3) % 19]
    const stain = (at + next) % 5 ? undefined : ofType('stain')[at % 9]
    if (!chosen || !colour) throw new Error('nothing is offered')
    const item: OrderItemPayload = {
      service_item_id: chosen.id,
      variant_id: chosen.variant.id,
      wash_method_id: chosen.cell.wash_method_id,
      service_level_id: chosen.cell.service_level_id,
      extra_ids: [],
      color: colour.attr_name,
      material: '',
      care_snapshot: null,
      remark: '',
      defect_snapshot: stain ? { stain: [stain] } : null,
    }
    const attribute_ids = { color: [colour.id], ...(stain && { stain: [stain.id] }) }
    return { item, attribute_ids, service_name: chosen.service_name, price: chosen.cell.price }
  })
}

type Step = (order: Order, state: State, account: Account) => void

/** What the stores' people did with an order to bring it there. */
const steps: Record<string, Step[]> = {
  new: [],
  paid: [pay(1)],
  partly: [pay(2)],
  factory: [pay(1), sendToFactory],
  abnormal: [pay(1), findDamage],
  racking: [pay(1), rack(2)],
  ready: [pay(1), rack(1)],
  owing: [pay(2), rack(1)],
  done: [pay(1), rack(1), collect],
  returned: [pay(1), rack(1), collect, refund],
  cancelled: [cancel],
  refunded: [pay(1), cancel],
}

const hoursAfter = ({ create_time }: Order, hours: number) =>
  Math.min(Math.floor(Date.now() / 1000), create_time + hours * hour)

/** The whole amount, or a part of it. */
function pay(part: number): Step {
  return (order, state) => {
    const pay_type = (['WECHAT', 'CASH', 'ALIPAY'] as const)[order.id % 3] ?? 'CASH'
    const payment_no = `POS${order.id.toString(16).padStart(32, '0')}`
    const amount = yuan(Math.floor(cents(order.payable_amount) / part))
    recordPayments(state, order, [{ pay_type, amount, payment_no }], order.create_time + 60)
    // Paid online: the money can go back where it came from.
    if (pay_type !== 'CASH') for (const payment of order.payments) payment.trade_id = 900_000 + order.id
  }
}

function sendToFactory(order: Order): void {
  const way = ['FACTORY_SENT', 'FACTORY_RECEIVED', 'FACTORY_PROCESSING', 'FACTORY_OUT', 'STORE_RECEIVED'] as const
  for (const item of order.items) {
    item.process_mode = 'FACTORY'
    item.factory_status = way[item.id % way.length] ?? 'FACTORY_SENT'
  }
}

function findDamage(order: Order): void {
  order.order_status = 'ABNORMAL'
  for (const item of order.items.slice(0, 1)) {
    item.item_status = 'ABNORMAL'
    item.remark = '洗前发现破洞，等待顾客确认'
  }
}

/** Every garment, or a part of them. */
function rack(part: number): Step {
  return (order, state) => {
    for (const garment of order.items.slice(0, Math.ceil(order.items.length / part))) {
      if (garment.factory_status) garment.factory_status = 'STORE_RECEIVED'
      const line = linesFor(state, order.store_id, garment.category_id).find(({ status }) => status === 1)
      const placement = line ? { conveyor_id: line.id } : { manual_override: 1, remark: '输送线检修' }
      markReady(state, order, garment, placement, hoursAfter(order, 20))
    }
  }
}

function collect(order: Order, state: State, account: Account): void {
  complete(state, account, order, hoursAfter(order, 44))
}

function cancel(order: Order, state: State): void {
  if (order.items.some(({ process_mode }) => process_mode !== 'LOCAL')) return
  const pending = cancelOrder(state, order, '顾客临时取消，衣物已退还', hoursAfter(order, 1))
  if (pending) succeed(order, pending, hoursAfter(order, 2))
}

/** Something back for a lost button. */
function refund(order: Order): void {
  const refund: Refund = {
    id: order.id,
    status: 'PENDING',
    refund_amount: yuan(Math.floor(cents(order.paid_amount) / 5)),
    payment_no: order.payments[0]?.payment_no ?? '',
    refund_time: 0,
  }
  order.refunds.push(refund)
  succeed(order, refund, hoursAfter(order, 50))
}
