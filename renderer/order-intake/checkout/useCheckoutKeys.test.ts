// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import type { Counter } from '../useCounter'
import { useCheckoutKeys } from './useCheckoutKeys'

function openCheckout(shown?: object) {
  const confirmCheckout = vi.fn()
  const entry = { rememberAmount: () => () => {}, appendPaymentKey() {}, backspacePaymentAmount() {} }
  const parts = { ...entry, ...shown, paymentDrawer: true, confirmCheckout }
  const checkout = reactive(parts) as unknown as Counter['checkout']
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  scope.run(() => useCheckoutKeys(checkout))
  return { checkout, confirmCheckout }
}

function press(key: string, timeStamp: number): void {
  const event = new KeyboardEvent('keydown', { key, code: key })
  dispatchEvent(Object.defineProperty(event, 'timeStamp', { value: timeStamp }))
}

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
  const { confirmCheckout } = openCheckout(shown)
  for (const [second, key] of [...keys, 'Enter'].entries()) press(key, 1000 * (second + 1))
  expect(confirmCheckout).toHaveBeenCalledTimes(takesMoney ? 1 : 0)
})

test('Enter takes no money in the first second after the order was created: its amount may be a new one', () => {
  const { checkout, confirmCheckout } = openCheckout({ stage: 'entering' })
  checkout.stage = 'created'
  const createdAt = performance.now()
  press('Enter', createdAt + 900)
  expect(confirmCheckout).not.toHaveBeenCalled()
  press('Enter', createdAt + 1100)
  expect(confirmCheckout).toHaveBeenCalled()
})
