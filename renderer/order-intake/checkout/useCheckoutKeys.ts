import { useEventListener } from '@vueuse/core'
import { watch } from 'vue'
import { openLayers } from '../../common/input/openLayers'
import { recognise } from '../../common/input/scanRecognition'
import { paymentMethods } from '../paymentEntry'
import type { Counter } from '../useCounter'

/** Milliseconds that anybody needs to read what is new on the screen. An Enter that comes sooner doesn't count. */
const readingPause = 300

/**
 * The open checkout from the keyboard: arrows choose the method, digits make the amount, Enter takes the next step.
 * An Enter takes no money if the clerk can't have meant it. That is so if a scanner has sent it, if its key is held
 * down, if it comes too soon, after words, which were meant for the search, and with Ctrl, which adds garments and opens
 * the checkout.
 */
export function useCheckoutKeys(checkout: Counter['checkout']): void {
  let readAt = 0
  let typesWords = false
  let takeCodeBack = () => {}

  watch(
    () => checkout.stage,
    () => (readAt = performance.now() + readingPause),
    { flush: 'sync' },
  )

  function press(event: KeyboardEvent): void {
    const { isFirst, endsCode } = recognise(event)
    const isTooSoon = event.timeStamp < readAt
    // The second Enter of a double one isn't meant, whatever the first one was for.
    if (event.key === 'Enter') readAt = Math.max(readAt, event.timeStamp + readingPause)
    // Over the checkout, there may be the question whether to leave.
    if (!openLayers().at(-1)?.querySelector('.checkout-body')) return
    if (endsCode) takeCodeBack()
    if (event.key === 'Enter') {
      const isMeant = !isTooSoon && !endsCode && !event.repeat && !event.ctrlKey && !typesWords
      typesWords = false
      return enter(event, isMeant)
    }
    if (isFirst) takeCodeBack = checkout.rememberAmount()
    type(event)
  }

  function enter(event: KeyboardEvent, isMeant: boolean): void {
    if (isMeant && (checkout.stage === 'settled' || hasUseForEnter(event.target))) return
    event.preventDefault()
    event.stopPropagation()
    if (isMeant) nextStep()
  }

  /** Several payments are added one by one until they make up the amount due. Then Enter registers them. */
  const nextStep = () =>
    checkout.combinationMode && checkout.canEnterAmount ? checkout.addCombinationLeg() : checkout.confirmCheckout()

  function type({ key, ctrlKey, altKey, metaKey }: KeyboardEvent): void {
    if (ctrlKey || altKey || metaKey) return
    // With an input method, letters arrive as the key "Process".
    if (/^([^\d. ]|Process)$/.test(key)) typesWords = true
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

/** Whether Enter has to press the focused button. A choice that is made already needs no press. */
function hasUseForEnter(target: EventTarget | null): boolean {
  const button = target instanceof Element ? target.closest('button') : null
  return button !== null && button.ariaPressed !== 'true'
}
