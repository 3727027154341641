import { expect, test } from 'vitest'
import type { FactoryPrepaidAccount } from '../../api/factoryAccounts'
import { needsRecharge } from './partnerTexts'

test.each([
  [1, '100.00', '100.00', true],
  [1, '100.00', '100.01', false],
  [1, '900.00', '1000.00', false],
  [1, '0.00', '0.00', false],
  [2, '100.00', '5.00', false],
])('status %s, warning at %s, %s left: %s', (status, balance_warning_amount, available_balance, warns) => {
  const account = { status, balance_warning_amount, available_balance } as FactoryPrepaidAccount
  expect(needsRecharge(account)).toBe(warns)
})
