import { isLongText } from './scanTakers'

/** A finger that rests on Enter doesn't answer the question that it has just opened. */
export function ignoreHeldEnter(): void {
  addEventListener(
    'keydown',
    event => {
      if (event.key !== 'Enter' || !event.repeat || isLongText(event.target)) return
      event.preventDefault()
      event.stopPropagation()
    },
    { capture: true },
  )
}
