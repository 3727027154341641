import { expect, test } from 'vitest'
import { shiftMoney } from './shiftTexts'

test.each([
  ['0.00', '¥ 0.00'],
  ['999.99', '¥ 999.99'],
  ['1000.00', '¥ 1,000.00'],
  ['1234567.80', '¥ 1,234,567.80'],
  ['-3.50', '¥ -3.50'],
  ['-1000.00', '¥ -1,000.00'],
  ['12.5', '—'],
  ['', '—'],
  [undefined, '—'],
])('the shift’s amount %j reads %s', (value, text) => expect(shiftMoney(value)).toBe(text))
