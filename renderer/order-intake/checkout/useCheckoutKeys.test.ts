// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Counter } from '../useCounter'
import { useCheckoutKeys } from './useCheckoutKeys'

test.each([
  { keys: ['2', '0'], takesMoney: true },
  { keys: [...'beizi'], takesMoney: false },
  { keys: [...'beizi '], takesMoney: false },
  { keys: [...'beizi 2'], takesMoney: false },
  { keys: [...'beizi', 'Shift'], takesMoney: false },
  { keys: ['b', 'Backspace', '2'], takesMoney: true },
  {
    keys: ['5', '.'],
    takesMoney: false,
    shown: { combinationMode: true, canEnterAmount: true, paymentAmountText: '5.', addCombinationLeg() {} },
  },
])('Enter after $keys takes money: $takesMoney', ({ keys, takesMoney, shown }) => {
  const confirmCheckout = vi.fn()
  const entry = { rememberAmount: () => () => {}, appendPaymentKey() {}, backspacePaymentAmount() {} }
  const checkout = { ...entry, ...shown, paymentDrawer: true, confirmCheckout } as unknown as Counter['checkout']
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  scope.run(() => useCheckoutKeys(checkout))
  for (const [second, key] of [...keys, 'Enter'].entries()) {
    const event = new KeyboardEvent('keydown', { key, code: key })
    dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: 1000 * (second + 1) }))
  }
  expect(confirmCheckout).toHaveBeenCalledTimes(takesMoney ? 1 : 0)
})
