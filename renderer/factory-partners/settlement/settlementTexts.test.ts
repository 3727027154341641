import { expect, test } from 'vitest'
import type { FactoryPrepaidAccount } from '../../api/factoryAccounts'
import { changeText, total } from './settlementTexts'

test.each([
  [['34.56', '-20.5', '0.10'], '14.16'],
  [['999.99', '0.02', '1.234', '+5'], '1,000.01'],
  [['90071992547409931.01', '0.01'], '90,071,992,547,409,931.02'],
  [[], '0.00'],
])('%o add up to %s', (balances, sum) => {
  expect(
    total(
      balances.map(balance => ({ balance }) as FactoryPrepaidAccount),
      'balance',
    ),
  ).toBe(sum)
})

test.each([
  ['-12.50', '-¥ 12.50'],
  ['1234.5', '+¥ 1,234.50'],
  ['0.00', '+¥ 0.00'],
])('a change of %s is shown as %s', (amount, text) => expect(changeText(amount)).toBe(text))
