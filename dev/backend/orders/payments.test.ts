import { beforeEach, expect, test } from 'vitest'
import type { PaymentLeg, PayType } from '../../../renderer/api/orders'
import { seedState } from '../state'
import { addOrder } from './addOrder'
import type { Order } from './orders'
import { recordPayments } from './payments'

const state = seedState()
const member = state.members.find(({ site_id }) => site_id === 102)!
let order: Order
beforeEach(() => {
  state.deeds.clear()
  order = addOrder(state, { member_id: member.member_id, services: ['西裤'], progress: 'new' })
  order.payable_amount = '30.00'
  member.balance = '20.00'
})

/** Payments from texts like "BALANCE 5.00 #2". */
const legs = (texts: string[]) =>
  texts.map((text): PaymentLeg => {
    const [pay_type, amount, number] = text.split(' ')
    return { pay_type: pay_type as PayType, amount: amount!, payment_no: `POS${number!.slice(1).padStart(32, 'f')}` }
  })

test.each<{ booked?: string[]; sent: string[]; paid: string; status: string; balance?: string; refusal?: string }>([
  { sent: ['CASH 10.00 #1', 'BALANCE 20.00 #2'], paid: '30.00', status: 'PAID', balance: '0.00' },
  { booked: ['BALANCE 5.00 #1'], sent: ['BALANCE 5.00 #1'], paid: '5.00', status: 'PARTIAL', balance: '15.00' },
  { booked: ['CASH 30.00 #1'], sent: ['CASH 30.00 #1'], paid: '30.00', status: 'PAID' },
  {
    booked: ['CASH 9.00 #1'],
    sent: ['CASH 9.00 #1', 'BALANCE 1.00 #2'],
    paid: '10.00',
    status: 'PARTIAL',
    balance: '19.00',
  },
  { sent: ['CASH 20.00 #1', 'BALANCE 10.01 #2'], paid: '0.00', status: 'UNPAID', refusal: '不能超过待收金额 ¥30.00' },
  { sent: ['CASH 1.00 #1', 'BALANCE 20.01 #2'], paid: '0.00', status: 'UNPAID', refusal: '会员余额不足' },
  { booked: ['CASH 9.00 #1'], sent: ['CASH 8.00 #1'], paid: '9.00', status: 'PARTIAL', refusal: '已用于另一笔登记' },
  { sent: ['CASH 1.00 #1', 'CASH 1.00 #1'], paid: '0.00', status: 'UNPAID', refusal: '收款编号重复' },
  { sent: ['CASH 0.00 #1'], paid: '0.00', status: 'UNPAID', refusal: '大于零' },
])('$booked, then $sent: $paid paid', ({ booked = [], sent, paid, status, balance = '20.00', refusal }) => {
  if (booked.length) recordPayments(state, order, legs(booked))
  const register = () => recordPayments(state, order, legs(sent))
  if (refusal) expect(register).toThrow(refusal)
  else register()
  expect(order).toMatchObject({ paid_amount: paid, pay_status: status })
  expect(member.balance).toBe(balance)
})
