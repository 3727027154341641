// @vitest-environment happy-dom
import { expect, onTestFinished, test, vi } from 'vitest'
import { effectScope, reactive } from 'vue'
import type { Counter } from '../useCounter'
import { useCheckoutKeys } from './useCheckoutKeys'

function openCheckout(shown?: object) {
  const confirmCheckout = vi.fn()
  const entry = { rememberAmount: () => () => {}, appendPaymentKey() {}, backspacePaymentAmount() {} }
  const parts = { ...entry, ...shown, confirmCheckout }
  document.body.innerHTML = '<div class="el-overlay"><div class="checkout-body"></div></div>'
  const scope = effectScope()
  onTestFinished(() => scope.stop())
  scope.run(() => useCheckoutKeys(reactive(parts) as unknown as Counter['checkout']))
  return confirmCheckout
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
  { keys: [...'beizi', 'Enter'], takesMoney: true },
  {
    keys: ['5', '.'],
    takesMoney: false,
    shown: { combinationMode: true, canEnterAmount: true, addCombinationLeg() {} },
  },
])('Enter after $keys takes money: $takesMoney', ({ keys, takesMoney, shown }) => {
  const confirmCheckout = openCheckout(shown)
  for (const [second, key] of [...keys, 'Enter'].entries()) press(key, 1000 * (second + 1))
  expect(confirmCheckout).toHaveBeenCalledTimes(takesMoney ? 1 : 0)
})

test('the second Enter of a double one takes no money, whether the first one came after words or answered a question', () => {
  const confirmCheckout = openCheckout()
  press('b', 1000)
  press('Enter', 2000)
  press('Enter', 2150)
  document.body.insertAdjacentHTML('beforeend', '<div class="el-overlay" id="question"></div>')
  press('Enter', 3000)
  document.getElementById('question')?.remove()
  press('Enter', 3150)
  expect(confirmCheckout).not.toHaveBeenCalled()
})
