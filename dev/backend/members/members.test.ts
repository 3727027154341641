import { afterAll, beforeAll, expect, test } from 'vitest'
import type { MemberBalanceLog } from '../../../renderer/api/members'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'
import { balanceLog } from './balance'

let backend: Backend
beforeAll(async () => (backend = await startBackend({ port: 0 })))
afterAll(() => backend.stop())

const number = () => crypto.randomUUID().replaceAll('-', '')
const active = () => backend.state.members.find(({ site_id, status }) => site_id === 102 && status === 1)!

test('every balance is the sum of its movements, which never fall below zero', () => {
  for (const member of backend.state.members) {
    const sums = balanceLog(backend.state, member).map(({ account_sum }) => Number(account_sum))
    expect([(sums.at(-1) ?? 0).toFixed(2), Math.min(0, ...sums)]).toEqual([member.balance, 0])
  }
})

test('a balance is corrected by the owner alone, once for its number, and not below zero', async () => {
  const [owner, manager] = [await signIn(backend, 'chain-owner'), await signIn(backend, 'chain-manager')]
  const { member_id } = active()
  const path = `laundry/member/${member_id}/balance-adjustment`
  const correction = {
    store_id: 21,
    direction: 'INCREASE',
    amount: '12.5',
    reason_code: 'OTHER',
    memo: '漏记',
    confirmed: true,
    request_id: number(),
  }
  expect(await manager(path, correction)).toMatchObject({ code: 403 })
  const first = await owner(path, correction)
  expect(first).toMatchObject({ code: 1, data: { after_balance: active().balance, change_amount: '12.50' } })
  expect(await owner(path, correction)).toEqual(first)
  expect(await owner(path, { ...correction, amount: '13' })).toMatchObject({ code: 409 })
  const tooMuch = { ...correction, direction: 'DEDUCT', amount: '99999', request_id: number() }
  expect(await owner(path, tooMuch)).toMatchObject({ code: 400 })

  const { data } = (await owner(`laundry/member/${member_id}/balance-log`)).data as { data: MemberBalanceLog[] }
  expect(data[0]).toMatchObject({ account_data: '12.50', account_sum: active().balance, memo: '其他：漏记' })
})

test('a sale makes one card with the uses of all shares; only an untouched one can be given back', async () => {
  const clerk = await signIn(backend, 'chain-manager')
  const { member_id } = active()
  const offer = backend.state.activities.find(({ site_id }) => site_id === 102)!
  const sale = {
    store_id: 21,
    activity_id: offer.id,
    purchase_quantity: 2,
    pay_type: 'CASH',
    transaction_no: '',
    remark: '',
    confirmed: true,
    request_id: number(),
  }
  const before = backend.state.cards.length
  const sell = () => clerk(`laundry/member/${member_id}/card`, sale)
  expect([await sell(), await sell()]).toMatchObject([{ code: 1 }, { code: 1 }])
  const card = backend.state.cards.at(-1)!
  expect([backend.state.cards.length, card]).toMatchObject([
    before + 1,
    { member_id, total_quantity: 20, remaining_quantity: 20, paid_amount: '198.00' },
  ])

  const refund = { store_id: 21, transaction_no: '', reason: '顾客搬家', confirmed: true }
  const path = `laundry/member/${member_id}/card/${card.id}/refund`
  card.remaining_quantity = 19
  expect(await clerk(path, { ...refund, request_id: number() })).toMatchObject({ code: 400 })
  card.remaining_quantity = 20
  expect(await clerk(path, { ...refund, request_id: number() })).toMatchObject({ code: 1 })
  expect(card).toMatchObject({ remaining_quantity: 0, is_refunded: true })
  expect(await clerk(path, { ...refund, request_id: number() })).toMatchObject({ code: 400 })
})
