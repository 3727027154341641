import { expect, test } from 'vitest'
import {
  formatCents,
  formatMoney,
  groupedYuan,
  moneyCents,
  percentOfCents,
  readCents,
  shareCents,
  signedCents,
} from './money'

test.each([
  ['35.00', 3500],
  ['12.5', 1250],
  ['12.05', 1205],
  ['0.05', 5],
  ['7', 700],
  ['02', 200],
  [12.5, 1250],
  ['9999999999.99', 999999999999],
  ['0', 0],
])('%s yuan are %i cents', (value, cents) => {
  expect(moneyCents(value)).toBe(cents)
  expect(readCents(String(value))).toBe(cents)
})

test.each(['', '+3', '--1', '1.005', '12.345', '1e3', '12.', '.5', ' 1', '1,000', '１２', '1\n'])(
  '%j is no amount and counts as nothing',
  text => {
    expect(readCents(text)).toBeNull()
    expect(moneyCents(text)).toBe(0)
  },
)

test('an amount that is missing counts as nothing', () => {
  expect(moneyCents(undefined)).toBe(0)
  expect(moneyCents(null)).toBe(0)
})

test('a balance may be below zero, a price or a payment may not', () => {
  expect([signedCents('-12.50'), signedCents(-0.05), signedCents('-0.00')]).toEqual([-1250, -5, 0])
  expect(moneyCents('-12.50')).toBe(0)
  expect(readCents('-12.50')).toBeNull()
})

test('more than a number holds exactly is no amount', () => expect(readCents('99999999999999999999')).toBeNull())

test.each([
  [0, '0.00'],
  [1, '0.01'],
  [50, '0.50'],
  [3500, '35.00'],
  [123456, '1234.56'],
  [-5, '-0.05'],
])('%i cents read %s', (cents, text) => expect(formatCents(cents)).toBe(text))

test.each([
  [1005, '12.5', 126],
  [101, '50', 51],
  [1000, '10.00', 100],
  [999999999, '100', 999999999],
  [3500, '0', 0],
])('%i cents at %s percent are %i', (cents, percent, share) => expect(percentOfCents(cents, percent)).toBe(share))

test.each([
  { amount: 600, weights: [1000, 2000, 3000], shares: [100, 200, 300] },
  { amount: 1, weights: [1000, 1000, 1000], shares: [0, 0, 1] },
  { amount: 1, weights: [1000, 1000, 0], shares: [0, 1, 0] },
  { amount: 0, weights: [1000, 1000], shares: [0, 0] },
  { amount: 100, weights: [0, 0], shares: [0, 0] },
  // Rounding leaves 2 cents for a garment of 1 cent.
  { amount: 2, weights: [1, 1, 1], shares: [0, 1, 1] },
  { amount: 3998, weights: [1333, 1333, 1333, 1], shares: [1332, 1332, 1333, 1] },
  // Everything is given away.
  { amount: 6001, weights: [1000, 2001, 3000], shares: [1000, 2001, 3000] },
  // The products are beyond what a floating-point number holds exactly.
  { amount: 999999998, weights: [999999999, 999999999], shares: [499999999, 499999999] },
])('$amount cents over $weights', ({ amount, weights, shares }) => {
  expect(shareCents(amount, weights)).toEqual(shares)
})

test('shares always add up, and none is above its garment', () => {
  for (let seed = 1; seed <= 300; seed++) {
    const weights = Array.from({ length: 1 + (seed % 9) }, (_, index) => (seed * 7919 * (index + 3)) % 97)
    const total = weights.reduce((sum, weight) => sum + weight, 0)
    const amount = (seed * 104729) % (total + 1)
    const shares = shareCents(amount, weights)
    expect(shares.reduce((sum, share) => sum + share, 0)).toBe(amount)
    expect(shares.every((share, index) => share >= 0 && share <= weights[index]!)).toBe(true)
  }
})

test.each([
  ['80', '¥80.00'],
  ['-5.5', '-¥5.50'],
  ['999.999', '¥999.99'],
  ['1234567.05', '¥1,234,567.05'],
  ['-100000.00', '-¥100,000.00'],
  [-0.5, '-¥0.50'],
  [undefined, '¥0.00'],
])('%j as a business figure is %s', (amount, text) => expect(formatMoney(amount)).toBe(text))

test.each([
  ['34.56', '34.56'],
  ['1234567.5', '1,234,567.50'],
  ['-30', '-30.00'],
  ['-0.05', '-0.05'],
  ['007.5', '7.50'],
  ['-0', '0.00'],
  ['1.234', '0.00'],
  ['+3', '0.00'],
  [null, '0.00'],
  ['90071992547409931234.56', '90,071,992,547,409,931,234.56'],
])('%s is written as %s', (amount, text) => {
  expect(groupedYuan(amount)).toBe(text)
})
