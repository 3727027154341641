import { expect, test } from 'vitest'
import type { ServiceAccountOverview } from '../../api/serviceAccount'
import { isRechargeAmount, monthExpenses, signedMoney, stateText } from './accountTexts'

const overview = (month_expenses?: ServiceAccountOverview['month_expenses']) =>
  ({ month_expenses, pending_recharge: null, can_manage: true }) as ServiceAccountOverview

test.each([
  [{ SMS_OVERAGE: '3.00', ORDER_OVERAGE: '1.00' }, '¥ 4.00', ['¥ 1.00 25', '¥ 3.00 75']],
  [{ SMS_OVERAGE: '3.00', OTHER: '3.00', ORDER_OVERAGE: '0.00' }, '¥ 6.00', ['¥ 3.00 50']],
  [{ SMS_OVERAGE: null }, '¥ 0.00', ['¥ 0.00 0']],
  [undefined, '¥ 0.00', ['¥ 0.00 0']],
])('a month with %j', (spent, total, rows) => {
  const expenses = monthExpenses(overview(spent))
  expect([expenses.total, expenses.rows.map(({ amount, share }) => `${amount} ${share}`)]).toEqual([total, rows])
})

test('nothing is known before the first answer', () => {
  expect([monthExpenses(undefined).total, stateText(undefined), stateText(overview())]).toEqual([
    '—',
    '尚未开通',
    '尚未开通',
  ])
})

test('money in and out', () => {
  expect(['200', '-12.5', '0', '660.0450'].map(signedMoney)).toEqual([
    '+ ¥ 200.00',
    '− ¥ 12.50',
    '+ ¥ 0.00',
    '+ ¥ 660.05',
  ])
})

test('at least a hundred yuan, to the cent', () => {
  const typed = ['100', '100.5', '99999999.99', '99.99', '100.555', '0100', '100.', '', '100000000']
  expect(typed.filter(isRechargeAmount)).toEqual(['100', '100.5', '99999999.99'])
})
