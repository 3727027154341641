import { expect, test } from 'vitest'
import { seedState } from '../state'
import { accountFigures } from './serviceAccount'
import { notify, smsLeft } from './sms'

const state = seedState()

test('a customer is told once, from the free quota and then from the account', () => {
  const [order, other, third] = state.orders.filter(({ store_id }) => store_id === 21)
  if (!order || !other || !third) throw new Error('no orders')
  const abouts = [order, other, third].map(({ id }) => `pickup:${id}`)
  const sent = () => state.smsRecords.filter(({ about }) => abouts.includes(about)).map(({ cost }) => cost)
  const balance = () => accountFigures(state, 102)?.balance

  notify(state, order, 'pickup')
  notify(state, order, 'pickup')
  expect([sent(), balance()]).toEqual([[0], '660.00'])

  const [first] = state.smsRecords
  const rest = Array.from({ length: smsLeft(state, 102) }, () => ({
    ...first!,
    site_id: 102,
    status: 'success' as const,
  }))
  state.smsRecords.splice(0, 0, ...rest)
  notify(state, other, 'pickup')
  expect([sent(), balance()]).toEqual([[0, 5], '659.95'])

  state.smsSettings.set(102, { consumption: true, pickup: false })
  notify(state, third, 'pickup')
  expect(sent()).toHaveLength(2)
})
