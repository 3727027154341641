import { expect, test } from 'vitest'
import { shiftFigure } from './shiftTexts'

test.each([
  ['0.00', '¥ 0.00'],
  ['999.99', '¥ 999.99'],
  ['1000.00', '¥ 1,000.00'],
  ['1234567.80', '¥ 1,234,567.80'],
  ['-3.50', '¥ -3.50'],
  ['-1000.00', '¥ -1,000.00'],
  ['12.5', '—'],
  ['', '—'],
  [12, '—'],
  [undefined, '—'],
])('the shift’s amount %j reads %s', (value, text) =>
  expect(shiftFigure({ total_amount: value as string }, 'total_amount')).toBe(text),
)
