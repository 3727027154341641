import { afterAll, beforeAll, expect, test } from 'vitest'
import type { FactoryHandover } from '../../../renderer/api/factory'
import type { FactoryReportOverview } from '../../../renderer/api/factoryReports'
import type { OutboundItem } from '../../../renderer/api/outbound'
import type { ProductionBatch, ProductionCandidate, ProductionStartResult } from '../../../renderer/api/production'
import type { PageResult } from '../../../renderer/core/client'
import { addOrder } from '../orders/addOrder'
import { partnershipOf } from '../partnerships/partnerships'
import { available } from '../partnerships/prepaidAccounts'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'
import { addBatch, completeBatch } from './batches'
import { dispatch, signForReturns } from './dispatch'

let backend: Backend
let worker: Awaited<ReturnType<typeof signIn>>
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  worker = await signIn(backend, 'factory-worker')
})
afterAll(() => backend.stop())

const codesOf = ({ items }: { items: { item_code: string }[] }, site = 102) =>
  items.map(({ item_code }) => `L1:S${site}:${item_code}`)

/** Makes an order whose garments the store has sent to the factory in one bag. */
function send(...services: string[]) {
  const order = addOrder(backend.state, { services, progress: 'factory' })
  const bag = backend.state.factoryOrders.at(-1)!
  return { order, bag, codes: codesOf(order), sheet: bag.handovers[0]! }
}

test('a bag is received when all its garments are here; extra ones are listed, but not checked in', async () => {
  const { bag, order, codes, sheet } = send('羊毛大衣', '羊绒大衣')
  const [extra] = codesOf(addOrder(backend.state, { services: ['羊毛大衣'], progress: 'paid' }))
  const [foreign] = codesOf(addOrder(backend.state, { services: ['羊毛大衣'], progress: 'paid', store_id: 11 }), 101)
  const path = `laundry/factory/handover/${sheet.id}`
  const scan = async (qr_code?: string) => worker<FactoryHandover>(`${path}/scan`, { qr_code })
  const complete = async () => (await worker<FactoryHandover>(`${path}/complete`, {})).data

  for (const code of [codes[0], codes[0], extra, foreign]) await scan(code)
  expect((await scan('L1:S102:LIXYZ')).msg).toBe('没有找到该衣物，请核对二维码')
  const stands = () => sheet.items!.map(({ scan_status }) => scan_status)
  expect(stands()).toEqual(['SCANNED', 'PLANNED', 'EXTRA', 'REJECTED'])
  expect(order.items.map(({ factory_status }) => factory_status)).toEqual(['FACTORY_RECEIVED', 'FACTORY_SENT'])

  expect(await complete()).toMatchObject({ status: 'DIFF', actual_count: 2, diff_count: 3, can_receive: true })
  expect([stands()[1], bag.status]).toEqual(['MISSING', 'SENT'])
  expect(await complete()).toMatchObject({ status: 'DIFF' })
  await scan(codes[1])
  expect(await complete()).toMatchObject({ status: 'RECEIVED', diff_count: 2, can_receive: false })
  expect(bag.status).toBe('RECEIVED')
})

test('each garment is paid once, as its washing begins; then it goes back, in one piece with the others', async () => {
  const { bag, order, codes, sheet } = send('羊毛大衣', '羊绒大衣', '羽绒服')
  for (const qr_code of codes) await worker(`laundry/factory/handover/${sheet.id}/scan`, { qr_code })
  const waiting = (await worker<ProductionCandidate[]>('laundry/factory/production/candidates?factory_id=31')).data
  const item_ids = waiting.filter(({ factory_order_id }) => factory_order_id === bag.id).map(({ id }) => id)
  const create = () =>
    worker<ProductionBatch>('laundry/factory/production', { factory_id: 31, item_ids, batch_name: '', remark: '' })
  const { id } = (await create()).data
  expect((await create()).msg).toBe(`衣物 ${order.items[0]!.item_code} 已加入其他批次或状态已变化`)

  const { account } = partnershipOf(backend.state, bag.partner_id)!
  const prices = bag.items.map(({ settlement_price }) => Number(settlement_price) * 100)
  const move = (change: number) =>
    account.moves.push({ type: 'ADJUST', change, biz_no: '', remark: '', create_time: Math.floor(Date.now() / 1000) })
  const start = async () => (await worker<ProductionStartResult>(`laundry/factory/production/${id}/start`, {})).data
  const complete = () => worker(`laundry/factory/production/${id}/complete`, {})

  // The money is enough for the first two garments.
  move(prices[0]! + prices[1]! - available(account))
  expect((await start()).result).toEqual({ success_count: 2, blocked_count: 1 })
  expect([available(account), (await complete()).code]).toEqual([0, 400])
  move(prices[2]! + 500)
  const { batch, result } = await start()
  expect([result, batch.items!.map(({ status }) => status), available(account)]).toEqual([
    { success_count: 1, blocked_count: 0 },
    ['PROCESSING', 'PROCESSING', 'PROCESSING'],
    500,
  ])

  const out = (...qr_codes: string[]) => worker(`laundry/factory/order/${bag.id}/out`, { qr_codes, remark: '' })
  expect((await out(...codes)).msg).toBe(`衣物 ${order.items[0]!.item_code} 未完工或已出厂`)
  await complete()
  const page = `laundry/factory/outbound?factory_id=31&mode=pending&factory_order_id=${bag.id}`
  expect((await worker<PageResult<OutboundItem>>(page)).data.data.map(({ qr_code }) => qr_code)).toEqual(codes)
  expect((await out(codes[0]!, 'L1:S102:LIXYZ')).code).toBe(409)
  await out(codes[0]!)
  expect([bag.status, (await worker<PageResult<OutboundItem>>(page)).data.total]).toEqual(['SENT', 2])
  await worker(`laundry/factory/handover/${sheet.id}/complete`, {})
  expect(bag.status).toBe('PROCESSING')
  await out(...codes.slice(1))
  expect(bag.status).toBe('OUT')
  signForReturns(backend.state)
  expect([bag.status, ...order.items.map(({ factory_status }) => factory_status)]).toEqual(
    Array(4).fill('STORE_RECEIVED'),
  )
})

test('nobody sees or moves what belongs to a factory where they do not work', async () => {
  for (const path of ['production/candidates?', 'production?', 'outbound?mode=out&', 'outbound/options?']) {
    expect((await worker(`laundry/factory/${path}factory_id=32`)).code).toBe(403)
  }
})

test('a report counts by the days of Shanghai, against as many days right before', async () => {
  const { bag, sheet } = send('羊毛大衣', '羊绒大衣', '羽绒服')
  // Partnership 5 is with the second factory, which has no other work.
  bag.partner_id = 5
  const at = (time: string) => Date.parse(`${time}+08:00`) / 1000
  const scans = ['2026-03-01T23:59:59', '2026-03-02T00:30:00', '2026-03-03T12:00:00']
  for (const [row, time] of scans.entries()) {
    Object.assign(sheet.items![row]!, { scan_status: 'SCANNED', scan_time: at(time) })
  }
  const batch = addBatch(backend.state, { factory_id: 32, garments: bag.items.map(sent => ({ bag, sent })) })
  batch.status = 'PROCESSING'
  completeBatch(batch, at('2026-03-03T00:00:00'))
  dispatch(backend.state, bag, bag.items.slice(0, 1), '吴秀兰', at('2026-03-04T00:00:00'))

  const admin = await signIn(backend, 'factory-admin')
  const overview = async (days: string) =>
    (await admin<FactoryReportOverview>(`laundry/factory/report/overview?factory_id=32&${days}`)).data
  const { metrics, trend, store_ranking } = await overview('start_date=2026-03-02&end_date=2026-03-03')
  expect(metrics).toEqual({
    received: { current: 2, previous: 1 },
    completed: { current: 3, previous: 0 },
    outbound: { current: 0, previous: 0 },
  })
  expect(trend).toEqual([
    { date: '2026-03-02', received: 1, completed: 0, outbound: 0 },
    { date: '2026-03-03', received: 1, completed: 3, outbound: 0 },
  ])
  expect(store_ranking[0]).toMatchObject({ received: 2, completed: 3 })
  expect((await overview('start_date=2026-03-04&end_date=2026-03-04&store_id=22')).metrics.outbound.current).toBe(0)
  expect((await overview('start_date=2026-03-04&end_date=2026-03-04&partner_id=5')).metrics.outbound.current).toBe(1)
})
