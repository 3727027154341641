import { startOfDay } from '../days'
import { addBatch, completeBatch } from '../factoryFloor/batches'
import { dispatch, signForReturns } from '../factoryFloor/dispatch'
import { follow } from '../factoryFloor/follow'
import { cents } from '../money'
import type { Order } from '../orders/orders'
import { partnershipOf, settlement } from '../partnerships/partnerships'
import { bookCharge } from '../partnerships/prepaidAccounts'
import type { State } from '../state'
import { addFactoryOrder, addLog, type FactoryOrder, reach, sendFactoryOrder, type SentGarment } from './factoryOrders'

const hour = 3600
const day = 24 * hour

type Packed = Omit<SentGarment, 'id' | 'processing_time'>

export function seedFactoryOrders(state: State): void {
  state.factoryOrders = []
  state.batches = []
  bagUp(state, state.orders)
}

/**
 * Puts garments into the bags in which they went to their factory: one for each day, and another for those that are
 * back already.
 */
export function bagUp(state: State, orders: Order[]): void {
  const bags = new Map<string, Packed[]>()
  for (const order of orders) {
    for (const garment of order.items) {
      const { factory_status, factory_partner_id } = garment
      if (!factory_status || factory_status === 'WAIT_FACTORY') continue
      const key = [startOfDay(order.create_time), factory_partner_id, factory_status === 'FACTORY_SENT'].join()
      const priced = settlement(state, garment)
      // Garments from before there was a price for their service get a fixed one.
      const packed = { order, garment, settlement_price: 'price' in priced ? priced.price : '15.00' }
      const bag = bags.get(key)
      if (bag) bag.push(packed)
      else bags.set(key, [packed])
    }
  }
  for (const garments of bags.values()) send(state, garments)
}

function send(state: State, garments: Packed[]): void {
  const [first] = garments
  const partnership = first && partnershipOf(state, first.garment.factory_partner_id)
  if (!partnership) return
  const now = Math.floor(Date.now() / 1000)
  // Hotels bring garments at any hour.
  const evening = Math.max(first.order.create_time, startOfDay(first.order.create_time) + 21 * hour)
  const at = (hours: number) => Math.min(now, evening + hours * hour)
  const isBack = first.garment.factory_status !== 'FACTORY_SENT'
  // A bag that isn't back yet has come one stage further for each day.
  const stages = isBack ? way.length : Math.floor((startOfDay(now) - startOfDay(first.order.create_time)) / day)
  const statuses = garments.map(({ garment }) => garment.factory_status)

  const bag = addFactoryOrder(state, partnership, garments, '陈师傅', at(0))
  sendFactoryOrder(state, bag, '陈师傅', at(0))
  for (const { hours, come } of way.slice(0, stages)) come(bag, at(hours), state)
  // Some garments have already been made ready or handed out since.
  if (isBack) for (const [place, { garment }] of garments.entries()) garment.factory_status = statuses[place] ?? ''
}

/** What happens to a bag, in hours after it was sent in the evening. */
const way = [
  { hours: 11, come: receive },
  { hours: 12, come: wash },
  { hours: 20, come: bringOut },
  { hours: 23, come: (bag: FactoryOrder, now: number, state: State) => signForReturns(state, [bag], now) },
]

/** Receives a bag in which nothing is missing. */
function receive(bag: FactoryOrder, now: number): void {
  bag.status = 'RECEIVED'
  bag.factory_receive_time = now
  for (const sheet of bag.handovers) {
    Object.assign(sheet, { status: 'RECEIVED', status_name: '已签收', can_receive: false })
    sheet.actual_count = sheet.planned_count
    for (const row of sheet.items ?? []) {
      Object.assign(row, { scan_status: 'SCANNED', scan_status_name: '已签收', scan_time: now })
    }
  }
  addLog(bag, 'FACTORY_RECEIVE', '吴秀兰', now)
  for (const garment of bag.items) reach(garment, 'FACTORY_RECEIVED', now)
}

/** Starts washing, and charges the store for each garment. Every second bag is finished by the evening. */
function wash(bag: FactoryOrder, now: number, state: State): void {
  const partnership = partnershipOf(state, bag.partner_id)
  if (!partnership) return
  const garments = bag.items.map(sent => ({ bag, sent }))
  const batch = addBatch(state, { factory_id: partnership.factory_id, garments }, now)
  for (const sent of bag.items) {
    const { item_code, service_name } = sent.garment
    bookCharge(partnership.account, { item_code, service_name, price: cents(sent.settlement_price) }, now)
    sent.processing_time = now
    reach(sent, 'FACTORY_PROCESSING', now)
  }
  Object.assign(batch, { status: 'PROCESSING', started_at: now })
  addLog(bag, 'START_PROCESSING', '吴秀兰', now)
  follow(bag)
  if (bag.id % 2) completeBatch(batch, Math.min(now + 7 * hour, Math.floor(Date.now() / 1000)))
}

function bringOut(bag: FactoryOrder, now: number, state: State): void {
  const batch = state.batches.findLast(({ items }) => items[0]?.bag === bag)
  if (batch?.status === 'PROCESSING') completeBatch(batch, Math.max(batch.started_at, now - hour))
  dispatch(state, bag, bag.items, '吴秀兰', now)
}
