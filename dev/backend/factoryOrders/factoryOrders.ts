import type {
  FactoryHandover,
  FactoryOrderItem,
  FactoryOrderLog,
  FactoryOrderStatus,
} from '../../../renderer/api/factory'
import type { FactoryItemStatus } from '../../../renderer/api/orders'
import { FACTORY_STATUS_LABELS } from '../../../renderer/common/values/statusNames'
import type { Account } from '../accounts/accounts'
import { nextOfDay } from '../days'
import { Refusal } from '../frame'
import { cents, sum } from '../money'
import { addEvent, type Garment, type Order } from '../orders/orders'
import { type Partnership, partnershipOf, settlement } from '../partnerships/partnerships'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** By id. Those of the seed don't quite follow their dates. */
    factoryOrders: FactoryOrder[]
  }
}

/** A bag of garments on its way to a factory and back. The state of each garment is stored with the garment. */
export interface FactoryOrder {
  id: number
  factory_order_no: string
  partner_id: number
  store_id: number
  /** The state of the whole bag. `statusOf` also takes into account whether the customers have fetched the garments. */
  status: FactoryOrderStatus
  items: SentGarment[]
  remark: string
  create_time: number
  send_time: number
  factory_receive_time: number
  factory_out_time: number
  store_receive_time: number
  handovers: FactoryHandover[]
  logs: FactoryOrderLog[]
}

export interface SentGarment extends Pick<FactoryOrderItem, 'id' | 'processing_time'> {
  order: Order
  garment: Garment
  /** The price for washing it, fixed when the order was made. */
  settlement_price: string
}

export const statusOf = ({ status, items }: FactoryOrder): FactoryOrderStatus =>
  status === 'STORE_RECEIVED' && items.every(({ garment }) => garment.item_status === 'COMPLETED')
    ? 'COMPLETED'
    : status

export const settlementAmount = ({ items }: FactoryOrder) =>
  sum(items.map(({ settlement_price }) => cents(settlement_price)))

/** Finds a factory order, if the user works in its store or its factory. */
export function factoryOrderOf(state: State, account: Account, id: number): FactoryOrder {
  const order = state.factoryOrders.find(order => order.id === id)
  if (!order || !mayRead(state, account, order)) throw new Refusal('加工单不存在或无权查看', 404)
  return order
}

export const mayRead = (state: State, { stores, factories }: Account, { store_id, partner_id }: FactoryOrder) =>
  Boolean(stores[store_id]) || factories.includes(partnershipOf(state, partner_id)?.factory_id ?? 0)

/** All garments of a store that wait for their factory and are in no factory order yet. */
export function waitingGarments(state: State, storeId: number): { order: Order; garment: Garment }[] {
  const inDrafts = new Set(
    state.factoryOrders
      .filter(({ status }) => status === 'DRAFT')
      .flatMap(({ items }) => items.map(({ garment }) => garment.id)),
  )
  return state.orders
    .filter(({ store_id }) => store_id === storeId)
    .flatMap(order => order.items.map(garment => ({ order, garment })))
    .filter(
      ({ garment }) =>
        garment.factory_status === 'WAIT_FACTORY' && garment.item_status === 'PROCESSING' && !inDrafts.has(garment.id),
    )
}

/** Makes a draft with the current prices. If one garment can't be sent, all are refused, and the message names it. */
export function createFactoryOrder(
  state: State,
  account: Account,
  { partner_id, item_ids }: { partner_id: number; item_ids: readonly number[] },
): FactoryOrder {
  const partnership = partnershipOf(state, partner_id)
  if (!partnership || !account.stores[partnership.client_store_id]) throw new Refusal('合作工厂不存在或无权操作')
  if (!item_ids.length || item_ids.length > 200) throw new Refusal('单张送厂单须有 1 至 200 件衣物')
  const waiting = new Map(waitingGarments(state, partnership.client_store_id).map(one => [one.garment.id, one]))
  const sent = [...new Set(item_ids)].map(id => {
    const found = waiting.get(id)
    if (!found) throw new Refusal(`衣物 ${codeOf(state, id)} 已加入其他送厂单或状态已变化`, 409)
    const { garment } = found
    if (garment.factory_partner_id !== partner_id) throw new Refusal(`衣物 ${garment.item_code} 属于其他合作工厂`)
    const priced = settlement(state, garment)
    if ('reason' in priced) throw new Refusal(`衣物 ${garment.item_code} 不能送厂：${priced.reason}`)
    return { ...found, settlement_price: priced.price }
  })
  return addFactoryOrder(state, partnership, sent, account.real_name)
}

const codeOf = ({ orders }: State, itemId: number) =>
  orders.flatMap(({ items }) => items).find(({ id }) => id === itemId)?.item_code ?? itemId

export function addFactoryOrder(
  state: State,
  partnership: Partnership,
  garments: Omit<SentGarment, 'id' | 'processing_time'>[],
  by: string,
  now = Date.now() / 1000,
): FactoryOrder {
  const id = (state.factoryOrders.at(-1)?.id ?? 7000) + 1
  const order: FactoryOrder = {
    id,
    factory_order_no: nextOfDay(state, 'JG', now),
    partner_id: partnership.id,
    store_id: partnership.client_store_id,
    status: 'DRAFT',
    items: garments.map((garment, at) => ({ ...garment, id: id * 1000 + at + 1, processing_time: 0 })),
    remark: '',
    create_time: Math.floor(now),
    send_time: 0,
    factory_receive_time: 0,
    factory_out_time: 0,
    store_receive_time: 0,
    handovers: [],
    logs: [],
  }
  addLog(order, 'CREATE', by, now)
  state.factoryOrders.push(order)
  return order
}

export const addLog = ({ logs }: FactoryOrder, action_code: string, operator_name: string, now: number) =>
  void logs.push({ id: logs.length + 1, action_code, operator_name, remark: '', create_time: Math.floor(now) })

/** The garments have left the store, with the sheet against which the factory counts them. */
export function sendFactoryOrder(state: State, order: FactoryOrder, by: string, now = Date.now() / 1000): void {
  if (order.status !== 'DRAFT') throw new Refusal('该加工单已发厂，请勿重复操作', 409)
  order.status = 'SENT'
  order.send_time = Math.floor(now)
  const sheet = newSheet(state, order.items, now, {
    id: order.id * 10 + 1,
    handover_type: 'SEND_TO_FACTORY',
    handover_type_name: '门店送厂',
    status_name: '待签收',
    can_receive: true,
  })
  order.handovers.push(sheet)
  addLog(order, 'SEND', by, now)
  for (const garment of order.items) reach(garment, 'FACTORY_SENT', now)
}

type Way = Pick<FactoryHandover, 'id' | 'handover_type' | 'handover_type_name' | 'status_name' | 'can_receive'>

/** The sheet that goes with garments, and against which they are counted where they arrive. */
export const newSheet = (state: State, garments: SentGarment[], now: number, way: Way): FactoryHandover => ({
  ...way,
  handover_no: nextOfDay(state, 'JJ', now),
  status: 'SENT',
  planned_count: garments.length,
  actual_count: 0,
  diff_count: 0,
  sent_at: Math.floor(now),
  remark: '',
  items: garments.map(({ id, garment }) => ({
    id,
    factory_order_item_id: id,
    item_code: garment.item_code,
    service_name: garment.service_name,
    wash_method_name: garment.wash_method_name,
    service_level_name: garment.service_level_name,
    scan_status: 'PLANNED',
    scan_status_name: '待扫描',
    scan_time: 0,
    remark: '',
  })),
})

/** Notes how far a garment has come, and adds that to the timeline of the customer's order. */
export function reach({ id, order, garment }: SentGarment, status: FactoryItemStatus, now = Date.now() / 1000): void {
  garment.factory_status = status
  addEvent(order, {
    id: `factory-${id}-${status}`,
    order_item_id: garment.id,
    service_name: garment.service_name,
    action: status,
    to_status: status,
    summary: FACTORY_STATUS_LABELS[status],
    create_time: Math.floor(now),
  })
}
