import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Conveyor, ConveyorLocation, ConveyorLog } from '../../../renderer/api/conveyors'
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

const lineOf = (name: string) =>
  backend.state.conveyors.find(({ store_id, conveyor_name }) => store_id === 21 && conveyor_name === name)!

test('a garment has one slot, from the first to the last; the log tells its way', async () => {
  const { items } = addOrder(backend.state, { services: ['长袖衬衫'], progress: 'paid' })
  const [shirt] = items
  const qr_code = `L1:S102:${shirt!.item_code}`
  const { id: conveyor_id, slots } = lineOf('衬衫线')
  const [slot, locked] = [slots.findLast(({ status }) => !status)!, slots.at(-1)!]
  const ask = (deed: string, facts: object = {}) =>
    manager<ConveyorLocation>(`laundry/conveyor/${deed}`, { qr_code, remark: '', ...facts })

  expect((await ask('rack', { conveyor_id, slot_id: 0 })).msg).toBe('衣物尚未标记为待取，不能分配挂位')
  await manager(`laundry/order/item/${shirt!.id}/ready`, { conveyor_id, slot_id: 0 })
  expect((await ask('rack', { conveyor_id, slot_id: 0 })).msg).toBe('衣物已有挂位，请使用移位')
  expect((await ask('move', { target_slot_id: locked.id })).msg).toBe('该挂位已被占用或不可用，请重新选择')
  const coats = lineOf('外套线').slots.find(({ status, order_item_id }) => !status && !order_item_id)!
  expect((await ask('move', { target_slot_id: coats.id })).msg).toBe('该输送线不适用于这件衣物，请重新选择')
  expect((await ask('move', { target_slot_id: slot.id })).data.located).toBe(true)
  expect(slots.filter(({ order_item_id }) => order_item_id === shirt!.id)).toEqual([slot])
  expect((await manager(`laundry/conveyor/slot/${slot.id}/status`, { slot_status: 2, remark: '检修' })).code).toBe(400)

  const released = await ask('release', { remark: '顾客先看一看' })
  expect(released.data).toMatchObject({ located: false, item: { item_status: 'READY' } })
  await ask('rack', { conveyor_id, slot_id: slot.id })
  const { data } = await manager<PageResult<ConveyorLog>>(
    `laundry/conveyor/logs?store_id=21&conveyor_id=0&keyword=${shirt!.item_code}`,
  )
  expect(data.data.map(({ action }) => action)).toEqual(['RACK', 'RELEASE', 'MOVE', 'RACK'])
})

test('a line keeps its code to itself in its store, and shrinks by free slots only', async () => {
  const facts = { ...lineOf('衬衫线'), slots: undefined, conveyor_code: 'NEW-1', conveyor_name: '新线', total_slots: 9 }
  const { id } = (await manager<{ id: number }>('laundry/conveyor', facts)).data
  expect((await manager('laundry/conveyor', facts)).msg).toBe('设备编码已被本店其他输送线使用')
  const edit = (total_slots: number) => manager(`laundry/conveyor/${id}`, { ...facts, total_slots }, 'PUT')
  const line = backend.state.conveyors.at(-1)!
  line.slots[6]!.order_item_id = 1
  expect([(await edit(6)).code, (await edit(7)).code, (await edit(12)).code]).toEqual([400, 1, 1])
  const ids = backend.state.conveyors.flatMap(({ slots }) => slots.map(slot => slot.id))
  expect([new Set(ids).size, line.slots.map(({ slot_no }) => slot_no).at(-1)]).toEqual([ids.length, 12])
  const { data } = await manager<Conveyor>(`laundry/conveyor/${id}`)
  expect(data.slot_stats).toEqual({ free: 11, occupied: 1, bound: 1, locked: 0, fault: 0 })
})

test('a stock-taking names what is missing, too much or in the wrong place, and changes nothing', async () => {
  const line = lineOf('外套线')
  const coats = backend.state.orders.slice(0, 3).map(({ items }) => items[0]!)
  for (const [at, { id }] of coats.entries()) line.slots[100 + at]!.order_item_id = id
  const before = structuredClone(line.slots)
  const scan = (no: number, item_code: string) => ({
    slot_code: `CS${line.id}-${String(no).padStart(6, '0')}`,
    qr_code: `L1:S102:${item_code}`,
  })
  const [first, second, third] = coats.map(({ item_code }) => item_code)
  const scans = [scan(101, first!), scan(102, third!), scan(300, 'LIXXX')]
  const { data } = await manager('laundry/conveyor/inventory', { conveyor_id: line.id, scans, remark: '' })
  expect(data).toMatchObject({
    scanned_count: 3,
    normal_count: 1,
    mismatch: [{ expected_item_code: second, actual_item_code: third }],
    unexpected: [{ actual_item_code: 'LIXXX' }],
  })
  expect((data as { missing: { expected_item_code: string }[] }).missing.at(-1)).toMatchObject({
    expected_item_code: third,
  })
  expect(line.slots).toEqual(before)
})
