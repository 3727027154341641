import { expect, test } from 'vitest'
import type { StockBalance } from '../api/stock'
import { categoryNodes, decimalValid, statusOf } from './stockRules'

test.each([
  ['0', 3, [true, false]],
  ['0.000', 3, [true, false]],
  ['0.001', 3, [true, true]],
  ['999999999.999', 3, [true, true]],
  ['12.50', 2, [true, true]],
  ...['0.0000', '00', '01', '-1', '+1', '1.', '.5', '1e3', '1 0', '1234567890', ''].map(
    text => [text, 3, [false, false]] as const,
  ),
  ['12.505', 2, [false, false]],
] as const)('%j with up to %i decimals: allowed, allowed above zero: %j', (text, scale, allowed) =>
  expect([decimalValid(text, scale), decimalValid(text, scale, true)]).toEqual(allowed),
)

test.each([
  ['5', '5', 1, 'warning'],
  ['5', '0', 1, 'normal'],
  ['5.001', '5', 1, 'normal'],
  ['0', '0', 1, 'low'],
  ['-1', '5', 1, 'low'],
  ['0', '5', 0, 'inactive'],
])('%s on the shelf, warned at %s, status %i: %s', (qty, warning_qty, status, state) =>
  expect(statusOf({ qty, warning_qty, status } as StockBalance)).toBe(state),
)

test('a category counts what lies below it', () => {
  const tree = [{ id: 1, name: '洗涤', children: [{ id: 2, name: '溶剂', children: [{ id: 3, name: '干洗' }] }] }]
  const [top] = categoryNodes(tree, { 2: 4, 3: 5 })
  expect([top?.count, top?.children[0]?.count, top?.children[0]?.children[0]?.count]).toEqual([9, 9, 5])
})
