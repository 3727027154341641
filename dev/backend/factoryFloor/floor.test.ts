import { afterAll, beforeAll, expect, test } from 'vitest'
import type { FactoryHandover } from '../../../renderer/api/factory'
import { addOrder } from '../orders/addOrder'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'

let backend: Backend
let worker: Awaited<ReturnType<typeof signIn>>
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  worker = await signIn(backend, 'factory-worker')
})
afterAll(() => backend.stop())

const codesOf = ({ items }: { items: { item_code: string }[] }, site = 102) =>
  items.map(({ item_code }) => `L1:S${site}:${item_code}`)

/** A store has sent them, in one bag. */
function send(...services: string[]) {
  const order = addOrder(backend.state, { services, progress: 'factory' })
  const bag = backend.state.factoryOrders.at(-1)!
  return { order, bag, codes: codesOf(order), sheet: bag.handovers[0]! }
}

test('a bag is received when all of it is here; what came besides is written down, not signed in', async () => {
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
