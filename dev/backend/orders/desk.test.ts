import { afterAll, beforeAll, expect, test } from 'vitest'
import type { GarmentScanResult } from '../../../renderer/api/garments'
import type { BatchResult, CancelResult, LaundryOrderDetail, OrderPageResult } from '../../../renderer/api/orders'
import { places } from '../conveyors/conveyors'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'
import { addOrder } from './addOrder'
import type { Order } from './orders'
import type { Progress } from './progress'

let backend: Backend
let clerk: Awaited<ReturnType<typeof signIn>>
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  clerk = await signIn(backend, 'chain-clerk')
})
afterAll(() => backend.stop())

/** Adds an order in the clerk's store, where shirts hang on a line, but trousers don't. */
const take = (progress: Progress, ...services: string[]) => addOrder(backend.state, { services, progress })

test('a garment gets one slot, a second try changes nothing, and the pickup frees it', async () => {
  const order = take('paid', '长袖衬衫', '短袖衬衫')
  const [first, second] = order.items
  const line = backend.state.conveyors.find(({ conveyor_name }) => conveyor_name === '衬衫线')!
  const ready = (id: number, placement: object) => clerk(`laundry/order/item/${id}/ready`, placement)

  expect(await ready(first!.id, { conveyor_id: line.id, slot_id: 0 })).toMatchObject({ data: { item_changed: true } })
  const { slot } = places(backend.state).get(first!.id)!
  expect(await ready(first!.id, {})).toMatchObject({ data: { storage_mode: 'CONVEYOR', item_changed: false } })
  const taken = await ready(second!.id, { conveyor_id: line.id, slot_id: slot.id })
  expect(taken.msg).toBe('该挂位已被占用或不可用，请重新选择')
  expect(order.order_status).toBe('PARTIAL_READY')
  const complete = () => clerk(`laundry/order/${order.id}/complete`, { remark: '' })
  expect(await complete()).toMatchObject({ msg: '仍有衣物未上挂' })

  await ready(second!.id, { manual_override: 1, remark: '衣物过长' })
  const { data } = await clerk<LaundryOrderDetail>(`laundry/order/${order.id}`)
  expect(data).toMatchObject({
    order_status: 'READY',
    items: [{ conveyor_slot_no: slot.slot_no }, { conveyor_slot_code: '' }],
  })

  expect(await complete()).toMatchObject({ code: 1 })
  expect([slot.order_item_id, backend.state.conveyorLogs.at(-1)?.action]).toEqual([null, 'UNRACK'])
  expect(await complete()).toMatchObject({ msg: '订单状态已变化' })
})

test('a request about many garments or orders does what is possible, and gives a reason for the others', async () => {
  const [shirt, trousers, away] = [take('paid', '长袖衬衫'), take('paid', '西裤'), take('factory', '羊毛大衣')]
  away.items[0]!.factory_status = 'FACTORY_OUT'
  const item_ids = [...[shirt, trousers, away].map(({ items }) => items[0]!.id), 1]
  const ready = await clerk<BatchResult>('laundry/order/batch/ready', { item_ids })
  expect(ready.data).toMatchObject({ success_count: 1, failed_count: 3 })
  expect(ready.data.results.map(({ code }) => code)).toEqual([
    '须分配输送线挂位，请扫码上挂',
    '',
    'LAUNDRY_OPERATION_NOT_ALLOWED',
    'LAUNDRY_ORDER_ITEM_NOT_FOUND',
  ])

  const order_ids = [trousers, take('owing', '西裤'), shirt].map(({ id }) => id)
  const done = await clerk<BatchResult>('laundry/order/batch/complete', { order_ids, confirmed_pickup: 1 })
  expect(done.data.results.map(({ code }) => code)).toEqual([
    '',
    'LAUNDRY_ORDER_PAYMENT_REQUIRED',
    'LAUNDRY_ORDER_NOT_READY',
  ])
})

test('a scanned garment names its lines, those out of order without a free slot', async () => {
  const { item_code } = take('paid', '长袖衬衫').items[0]!
  const scan = () => clerk<GarmentScanResult>('laundry/order/scan/resolve', { qr_code: `L1:S102:${item_code}` })
  const free = async () => (await scan()).data.ready_options.conveyors.map(({ free_slots }) => Number(free_slots) > 0)
  expect(await free()).toEqual([true])
  const line = backend.state.conveyors.find(({ conveyor_name }) => conveyor_name === '衬衫线')!
  line.status = 2
  expect(await free()).toEqual([false])
  line.status = 1
})

test('a paid order is cancelled by the owner alone; its money is back when the platform says so', async () => {
  const [owner, manager] = [await signIn(backend, 'chain-owner'), await signIn(backend, 'chain-manager')]
  const [online, unpaid] = [take('online', '西裤'), take('new', '西裤')]
  const cancel = (by: typeof owner, { id }: Order) =>
    by<CancelResult>(`laundry/order/${id}/cancel`, { reason: '顾客改变主意', confirmed_not_started: 1 })

  expect(await cancel(manager, online)).toMatchObject({ code: 403 })
  expect(await cancel(owner, online)).toMatchObject({ data: { refund: { status: 'PENDING' } } })
  expect(online).toMatchObject({ order_status: 'CANCELLED', pay_status: 'PAID', refund_amount: '0.00' })
  await owner(`laundry/order/${online.id}/refund/${online.refunds[0]!.id}/sync`, {})
  expect(online).toMatchObject({ pay_status: 'REFUNDED', refund_amount: online.paid_amount })

  expect(await cancel(clerk, unpaid)).toMatchObject({ code: 403 })
  expect((await cancel(manager, unpaid)).data.refund).toBeUndefined()
})

test('the list counts every status of what the filters leave, in the stores of the user', async () => {
  const customer_mobile = '13699990000'
  for (const store_id of [21, 21, 22]) {
    addOrder(backend.state, { store_id, customer_mobile, services: ['西裤'], progress: 'ready' })
  }
  addOrder(backend.state, { customer_mobile, services: ['西裤'], progress: 'paid' })
  const list = await clerk<OrderPageResult>(`laundry/order?keyword=${customer_mobile}&order_status=READY`)
  expect(list.data).toMatchObject({ total: 2, status_counts: { '': 3, READY: 2, PROCESSING: 1 } })
})
