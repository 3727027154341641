import { isLongText } from './scanTakers'

/** Ignores Enter while it is held down: the press that opens a question would answer it, too. */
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
