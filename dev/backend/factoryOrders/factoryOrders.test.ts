import { afterAll, beforeAll, expect, test } from 'vitest'
import type { FactoryOrder as SentOrder } from '../../../renderer/api/factory'
import type { FactoryOrder, FactorySendItem } from '../../../renderer/api/factorySend'
import type { PageResult } from '../../../renderer/core/client'
import { addOrder } from '../orders/addOrder'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'

let backend: Backend
let manager: Awaited<ReturnType<typeof signIn>>
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  manager = await signIn(backend, 'chain-manager')
})
afterAll(() => backend.stop())

const take = (...services: string[]) => addOrder(backend.state, { services, progress: 'paid' })
const waiting = async (keyword: string) =>
  (await manager<PageResult<FactorySendItem>>(`laundry/factory/order/wait-send?store_id=21&keyword=${keyword}`)).data

test('a bag is created whole or not at all, at current prices, and sent once; the factory reads the same', async () => {
  const order = take('羊毛大衣', '羊绒大衣', '长袖衬衫')
  const [wool, cashmere, shirt] = order.items.map(({ id }) => id)
  const [curtain] = take('纱帘', '绒面窗帘').items.slice(1)
  const { data, total } = await waiting(order.order_no)
  expect([total, data.map(({ can_create }) => can_create)]).toEqual([2, [true, true]])

  const create = (...item_ids: unknown[]) => manager<FactoryOrder>('laundry/factory/order', { partner_id: 2, item_ids })
  expect((await create(wool, shirt)).msg).toContain(order.items[2]!.item_code)
  expect((await create(wool, curtain!.id)).msg).toBe(`衣物 ${curtain!.item_code} 不能送厂：该服务尚未对应工厂价格`)
  expect((await waiting(order.order_no)).total).toBe(2)

  const draft = (await create(cashmere, wool)).data
  const total2 = data.reduce((sum, { settlement_price }) => sum + Number(settlement_price), 0).toFixed(2)
  expect(draft).toMatchObject({ status: 'DRAFT', settlement_amount: total2, send_time: 0 })
  expect((await waiting(order.order_no)).total).toBe(0)
  // Prices are fixed in the order, so later changes don't affect it.
  for (const item of backend.state.pricePlans[0]!.items) item.price = '1.00'
  const send = () => manager(`laundry/factory/order/${draft.id}/send`, {})
  expect([(await send()).code, (await send()).msg]).toEqual([1, '该加工单已发厂，请勿重复操作'])
  expect(order.items.map(({ factory_status }) => factory_status)).toEqual(['FACTORY_SENT', 'FACTORY_SENT', ''])
  expect(order.timeline.filter(({ id }) => String(id).startsWith('factory-'))).toHaveLength(2)

  const worker = await signIn(backend, 'factory-worker')
  const sent = (await worker<SentOrder>(`laundry/factory/order/${draft.id}`)).data
  expect(sent).toMatchObject({ status: 'SENT', settlement_amount: total2, logs: [{}, { action_code: 'SEND' }] })
  const codes = [order.items[1]!.item_code, order.items[0]!.item_code]
  expect(sent.items!.map(({ factory_item_code }) => factory_item_code)).toEqual(codes)
  expect(sent.handovers![0]!.items!.map(({ item_code }) => item_code)).toEqual(codes)
})

test('a garment keeps its factory; when that is suspended it waits, and new ones are refused', async () => {
  const partnership = backend.state.partnerships.find(({ id }) => id === 2)!
  const order = take('羊毛大衣')
  partnership.status = 0
  const { data } = await waiting(order.order_no)
  expect(data).toMatchObject([{ can_create: false, block_reason: '与工厂的合作已暂停' }])
  expect(() => take('羊毛大衣')).toThrow('请先为门店设置合作中的默认工厂')
  partnership.status = 1
})
