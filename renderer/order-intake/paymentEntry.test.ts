import { expect, test } from 'vitest'
import { amountAfterKey, paymentsRefusal } from './paymentEntry'

test.each([
  [['5'], '5'],
  [['.'], '0.'],
  [['0', '0'], '0'],
  [['0', '5'], '5'],
  [['00', '7'], '7'],
  [['1', '.', '2', '5', '5'], '1.25'],
  [['1', '.', '2', '00'], '1.2'],
  [['1', '.', '00'], '1.00'],
  [['1', '.', '5', '.'], '1.5'],
  [[...'9999999.99', '9'], '9999999.99'],
  [[...'99999999'], '9999999'],
])('keys %j give %s', (keys, text) => {
  expect(keys.reduce((typed, key) => amountAfterKey(typed, key) ?? typed, '')).toBe(text)
})

const cash = (amount: string) => ({ pay_type: 'CASH' as const, amount })
const balance = (amount: string) => ({ pay_type: 'BALANCE' as const, amount })

test.each([
  { payments: [cash('10.00'), balance('5.00')], refusal: '' },
  { payments: [], refusal: '请添加 1 至 10 笔收款记录' },
  { payments: Array.from({ length: 11 }, () => cash('0.01')), refusal: '请添加 1 至 10 笔收款记录' },
  { payments: [cash('10.00'), cash('0.00')], refusal: '收款金额须大于零，且不能超过扣除权益预付后的待收金额' },
  { payments: [cash('15.00'), cash('0.01')], refusal: '收款金额须大于零，且不能超过扣除权益预付后的待收金额' },
  { payments: [balance('3.00'), balance('2.01')], refusal: '会员余额不足，请调整组合金额或更换收款方式' },
  { payments: [balance('1.00')], balanceCents: null, refusal: '会员余额不足，请调整组合金额或更换收款方式' },
])('$payments.length payments: $refusal', ({ payments, balanceCents = 500, refusal }) => {
  expect(paymentsRefusal(payments, 1500, balanceCents)).toBe(refusal)
})
