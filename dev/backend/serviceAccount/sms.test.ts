import { expect, test } from 'vitest'
import { seedState } from '../state'
import { accountFigures } from './serviceAccount'
import { notify } from './sms'

test('a customer is told once, from the free quota and then from the account', () => {
  const state = seedState()
  const [order, other, third] = state.orders.filter(({ store_id }) => store_id === 21)
  if (!order || !other || !third) throw new Error('no orders')
  const sent = () => state.smsRecords.filter(({ about }) => !about.startsWith('seed')).map(({ cost }) => cost)
  const balance = () => accountFigures(state, 102)?.balance

  notify(state, order, 'pickup')
  notify(state, order, 'pickup')
  expect([sent(), balance()]).toEqual([[0], '660.00'])

  const [first] = state.smsRecords
  if (first) state.smsRecords.unshift(...Array.from({ length: 500 }, () => ({ ...first, status: 'success' as const })))
  notify(state, other, 'pickup')
  expect([sent(), balance()]).toEqual([[0, 5], '659.95'])

  state.smsSettings.set(102, { consumption: true, pickup: false })
  notify(state, third, 'pickup')
  expect(sent()).toHaveLength(2)
})
