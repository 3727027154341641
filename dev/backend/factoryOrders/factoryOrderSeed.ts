import { startOfDay } from '../days'
import { addBatch, completeBatch } from '../factoryFloor/batches'
import { dispatch, signForReturns } from '../factoryFloor/dispatch'
import { follow } from '../factoryFloor/follow'
import { cents } from '../money'
import type { Order } from '../orders/orders'
import { partnershipOf, settlement } from '../partnerships/partnerships'
import { take } from '../partnerships/prepaidAccounts'
import type { State } from '../state'
import { addFactoryOrder, addLog, type FactoryOrder, reach, sendFactoryOrder, type SentGarment } from './factoryOrders'

const hour = 3600
const day = 24 * hour

type Bag = Omit<SentGarment, 'id' | 'processing_time'>[]

export function seedFactoryOrders(state: State): void {
  state.factoryOrders = []
  state.batches = []
  bagUp(state, state.orders)
}

/**
 * Puts garments into the bags in which they went to the factory: one for each day, and another for those that are back
 * already.
 */
export function bagUp(state: State, orders: Order[]): void {
  const bags = new Map<string, Bag>()
  for (const order of orders) {
    for (const garment of order.items) {
      const { factory_status, factory_partner_id } = garment
      if (!factory_status || factory_status === 'WAIT_FACTORY') continue
      const key = [startOfDay(order.create_time), factory_partner_id, factory_status === 'FACTORY_SENT'].join()
      const priced = settlement(state, garment)
      // Garments from before there was a price for their service get a fixed one.
      const sent = { order, garment, settlement_price: 'price' in priced ? priced.price : '15.00' }
      const bag = bags.get(key)
      if (bag) bag.push(sent)
      else bags.set(key, [sent])
    }
  }
  for (const bag of bags.values()) send(state, bag)
}

function send(state: State, bag: Bag): void {
  const [first] = bag
  const partnership = first && partnershipOf(state, first.garment.factory_partner_id)
  if (!partnership) return
  const now = Math.floor(Date.now() / 1000)
  const evening = startOfDay(first.order.create_time) + 21 * hour
  const at = (hours: number) => Math.min(now, evening + hours * hour)
  const isBack = first.garment.factory_status !== 'FACTORY_SENT'
  const stages = isBack ? way.length : Math.floor((startOfDay(now) - startOfDay(first.order.create_time)) / day)
  const ends = bag.map(({ garment }) => garment.factory_status)

  const order = addFactoryOrder(state, partnership, bag, '陈师傅', at(0))
  sendFactoryOrder(state, order, '陈师傅', at(0))
  for (const { hours, come } of way.slice(0, stages)) come(order, at(hours), state)
  if (isBack) for (const [place, { garment }] of bag.entries()) garment.factory_status = ends[place] ?? ''
}

/** What happens to a bag, in hours after it was sent in the evening. */
const way = [
  { hours: 11, come: receive },
  { hours: 12, come: wash },
  { hours: 20, come: bringOut },
  { hours: 23, come: (order: FactoryOrder, now: number, state: State) => signForReturns(state, [order], now) },
]

/** Receives a bag in which nothing is missing. */
function receive(order: FactoryOrder, now: number): void {
  order.status = 'RECEIVED'
  order.factory_receive_time = now
  for (const sheet of order.handovers) {
    Object.assign(sheet, { status: 'RECEIVED', status_name: '已签收', can_receive: false })
    sheet.actual_count = sheet.planned_count
    for (const row of sheet.items ?? []) {
      Object.assign(row, { scan_status: 'SCANNED', scan_status_name: '已签收', scan_time: now })
    }
  }
  addLog(order, 'FACTORY_RECEIVE', '吴秀兰', now)
  for (const garment of order.items) reach(garment, 'FACTORY_RECEIVED', now)
}

/** Starts washing, and charges the store for each garment. Every second bag is finished by the evening. */
function wash(order: FactoryOrder, now: number, state: State): void {
  const partnership = partnershipOf(state, order.partner_id)
  if (!partnership) return
  const garments = order.items.map(sent => ({ bag: order, sent }))
  const batch = addBatch(state, { factory_id: partnership.factory_id, garments }, now)
  for (const sent of order.items) {
    const { item_code, service_name } = sent.garment
    take(partnership.account, { item_code, service_name, price: cents(sent.settlement_price) }, now)
    sent.processing_time = now
    reach(sent, 'FACTORY_PROCESSING', now)
  }
  Object.assign(batch, { status: 'PROCESSING', started_at: now })
  addLog(order, 'START_PROCESSING', '吴秀兰', now)
  follow(order)
  if (order.id % 2) completeBatch(batch, Math.min(now + 7 * hour, Math.floor(Date.now() / 1000)))
}

function bringOut(order: FactoryOrder, now: number, state: State): void {
  const batch = state.batches.findLast(({ items }) => items[0]?.bag === order)
  if (batch?.status === 'PROCESSING') completeBatch(batch, now - hour)
  dispatch(state, order, order.items, '吴秀兰', now)
}
