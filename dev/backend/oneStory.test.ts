import { afterAll, beforeAll, expect, test } from 'vitest'
import type { EligibleEntitlement } from '../../renderer/api/catalogue'
import type { FactoryReportOverview } from '../../renderer/api/factoryReports'
import type { MessageRecord } from '../../renderer/api/messages'
import type { OperationLogRecord } from '../../renderer/api/operationLogs'
import type { SmsAccount } from '../../renderer/api/sms'
import type { StockLedgerEntry, StockTransfer } from '../../renderer/api/stock'
import type { PageResult } from '../../renderer/core/client'
import { cardOffer } from './marketing/sales'
import { addCard } from './members/cards'
import { addOrder, usualItem } from './orders/addOrder'
import { type Backend, startBackend } from './server'
import { signIn } from './signIn'

// What different screens show must not contradict each other.

let backend: Backend
let owner: Awaited<ReturnType<typeof signIn>>
let factory: typeof owner
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  ;[owner, factory] = await Promise.all([signIn(backend, 'chain-owner'), signIn(backend, 'factory-admin')])
})
afterAll(() => backend.stop())

const notice = async (call: typeof owner, title: string) =>
  (await call<PageResult<MessageRecord>>(`laundry/message?keyword=${title}`)).data.data[0]?.content

test('notices agree with the screens that they open', async () => {
  const { remaining_quantity } = (await owner<SmsAccount>('laundry/sms/account')).data
  expect(await notice(owner, '短信')).toContain(`剩余短信 ${remaining_quantity} 条`)
  const bag = backend.state.factoryOrders.findLast(({ status }) => status === 'SENT')!
  expect(await notice(factory, '等待签收')).toContain(`${bag.items.length} 件衣物（${bag.factory_order_no}）`)
})

test('the factory’s report has every garment that is in the factory, also those whose batch hasn’t begun', async () => {
  const path = 'laundry/factory/report/overview?factory_id=31&start_date=2026-01-01&end_date=2026-01-02'
  const { current_work } = (await factory<FactoryReportOverview>(path)).data
  const isHere = /FACTORY_RECEIVED|FACTORY_PROCESSING/
  const here = backend.state.orders.flatMap(({ items }) => items).filter(one => isHere.test(one.factory_status))
  expect(current_work.reduce((sum, { count }) => sum + count, 0)).toBe(here.length)
})

test('a card pays only for the services that it is limited to', async () => {
  const { activities, catalogues, members } = backend.state
  const [shirt, other] = catalogues.get(102)!.services
  const offer = cardOffer(backend.state, {
    ...activities.find(({ site_id, activity_type }) => site_id === 102 && activity_type === 'PAID_SINGLE')!,
    scopes: [{ scope_scene: 'REDEEM', resource_type: 'SERVICE_ITEM', resource_ids: [shirt!.id] }],
  })
  const member = members.findLast(({ site_id }) => site_id === 102)!
  const card = addCard(backend.state, member, offer, { purchase_quantity: 1, pay_type: 'CASH', store_name: '' })
  const pays = async (service: typeof shirt) => {
    const { service_item_id, wash_method_id, service_level_id } = usualItem(service!, 21)!
    const plan = { store_id: 21, member_id: member.member_id, service_item_id, wash_method_id, service_level_id }
    const query = new URLSearchParams(Object.entries(plan).map(([key, value]) => [key, String(value)]))
    const { data } = await owner<EligibleEntitlement[]>(`laundry/order/eligible-entitlements?${query}`)
    return data.some(({ id }) => id === card.id)
  }
  expect([await pays(shirt), await pays(other)]).toEqual([true, false])
})

test('a cancelled order has no papers', async () => {
  const { id } = addOrder(backend.state, { services: ['长袖衬衫'], progress: 'cancelled' })
  for (const template of ['ORDER_RECEIPT', 'WASH_LABEL']) {
    expect(await owner(`laundry/order/${id}/print-data?template_code=${template}`)).toMatchObject({ code: 400 })
  }
})

test('goods keep their name on the way, and the owner needs no key to set their warning level', async () => {
  const { stock, accounts } = backend.state
  const transfers = async () =>
    (await owner<PageResult<StockTransfer>>('laundry/stock/transfer?store_id=21')).data.data.map(({ items }) => items)
  const before = await transfers()
  for (const item of stock.items) item.name += '（新）'
  expect(await transfers()).toEqual(before)

  const { menus } = accounts.find(({ username }) => username === 'chain-owner')!
  const warehouse = menus.find(({ menu_key }) => menu_key === 'laundry_pos_nav_warehouse')!
  const keys = warehouse.auth!.splice(0)
  const { id } = stock.items.find(({ site_id }) => site_id === 102)!
  const answer = await owner(`laundry/stock/balance/21/${id}/warning`, { warning_qty: '7' }, 'PUT')
  warehouse.auth!.push(...keys)
  expect(answer.code).toBe(1)
})

test('the newest movement of goods is the first of their ledger, also after a transfer', async () => {
  const { item_id } = backend.state.stock.movements.find(({ type }) => type === 'TRANSFER_OUT')!
  const { data } = await owner<PageResult<StockLedgerEntry>>(`laundry/stock/ledger/21?item_id=${item_id}&limit=100`)
  const times = data.data.map(({ create_time }) => create_time)
  expect(times).toEqual(times.toSorted((one, other) => other - one))
})

test('the log names what was done, and leaves out what only asked', async () => {
  const { id } = addOrder(backend.state, { services: ['长袖衬衫'], progress: 'new' })
  await owner(`laundry/order/${id}/cancel`, { reason: '顾客改主意', confirmed_not_started: 1 })
  await owner('laundry/order/scan/resolve', { qr_code: 'L1:S102:LI000001' })
  await owner('laundry/message/read-all', {}, 'PUT')
  const { data } = (await owner<PageResult<OperationLogRecord>>('site/log?limit=2')).data
  expect(data.map(({ operation }) => operation)).toEqual(['消息-已读', '订单-取消'])
})

test('the training film can be seen', async () => {
  const material = backend.state.knowledge.find(({ document_type }) => document_type === 'VIDEO')!
  const [, path = ''] = /<video src="([^"]+)"/.exec(material.content!)!
  expect((await fetch(new URL(path, backend.address))).headers.get('content-type')).toBe('video/webm')
})
