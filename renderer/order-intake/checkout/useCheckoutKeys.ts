import { useEventListener } from '@vueuse/core'
import { watch } from 'vue'
import { recognise } from '../../common/input/scanRecognition'
import { paymentMethods } from '../paymentEntry'
import type { Counter } from '../useCounter'

/** In less time nobody has read what is new on the screen. */
const readingPause = 300

/**
 * The open checkout from the keyboard: arrows choose the method, digits make the amount, Enter takes the next step.
 * An Enter that the clerk can't have meant takes no money: a scanner's, one of a key held down, one that comes too soon,
 * one after words, which were for the search, or one with Ctrl, which adds garments and opens the checkout.
 */
export function useCheckoutKeys(checkout: Counter['checkout']): void {
  let readAt = 0
  let typesWords = false
  let takeCodeBack = () => {}

  const readAfter = (time: number) => {
    readAt = time + readingPause
  }
  watch(
    () => checkout.stage,
    () => readAfter(performance.now()),
    { flush: 'sync' },
  )

  function press(event: KeyboardEvent): void {
    const { isFirst, endsCode } = recognise(event)
    if (!checkout.paymentDrawer || isForAnother(event.target)) return
    if (endsCode) takeCodeBack()
    if (event.key === 'Enter') {
      const isMeant = !endsCode && !event.repeat && !event.ctrlKey && !typesWords && event.timeStamp >= readAt
      typesWords = false
      return enter(event, isMeant)
    }
    if (isFirst) takeCodeBack = checkout.rememberAmount()
    type(event)
  }

  function enter(event: KeyboardEvent, isMeant: boolean): void {
    if (isMeant) readAfter(event.timeStamp)
    if (isMeant && (checkout.stage === 'settled' || hasUseForEnter(event.target))) return
    event.preventDefault()
    event.stopPropagation()
    if (isMeant) nextStep()
  }

  function nextStep(): unknown {
    const hasMoreToAdd = checkout.combinationMode && checkout.canEnterAmount && checkout.paymentAmountCents > 0
    return hasMoreToAdd ? checkout.addCombinationLeg() : checkout.confirmCheckout()
  }

  function type({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
    if (ctrlKey || altKey || metaKey) return
    // An input method takes the letters for itself.
    typesWords = /^([^\d. ]|Process)$/.test(key)
    if (/^[\d.]$/.test(key)) checkout.appendPaymentKey(key)
    if (key === 'Backspace') checkout.backspacePaymentAmount()
    if (key === 'ArrowLeft') chooseBeside(-1)
    if (key === 'ArrowRight') chooseBeside(1)
  }

  function chooseBeside(step: number): void {
    const method = paymentMethods[paymentMethods.indexOf(checkout.paymentMethod) + step]
    if (method) checkout.selectPaymentMethod(method)
  }

  useEventListener(window, 'keydown', press, { capture: true })
}

/** What came up over the checkout, such as the question whether to leave it, has the keys for itself. */
function isForAnother(target: EventTarget | null): boolean {
  const dialog = target instanceof Element ? target.closest('[role="dialog"]') : null
  return dialog !== null && !dialog.querySelector('.checkout-body')
}

/** A button that has the focus, and isn't pressed already. */
function hasUseForEnter(target: EventTarget | null): boolean {
  const button = target instanceof Element ? target.closest('button') : null
  return button !== null && button.ariaPressed !== 'true'
}
