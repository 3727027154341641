/** What a button says that it does. The figures in it may change: whoever counts up presses it again and again. */
function offerOf(target: EventTarget | null): string {
  const button = target instanceof Element && target.closest('button')
  return button ? [button.textContent?.replace(/\d/g, ''), button.ariaPressed, button.ariaExpanded].join() : ''
}

/**
 * Many people double-click everything. When the first click has changed the screen, the second one meets something
 * that nobody aimed at: the next garment's "−", a material in the drawer that has just slid in, or the same button, which
 * would now undo what it did. It then does nothing.
 */
export function ignoreStrayClicks(): void {
  let aimedAt: EventTarget | null = null
  let offered = ''
  let isStray = false
  const early = { capture: true }

  addEventListener(
    'mousedown',
    ({ detail, target }) => {
      const offer = offerOf(target)
      isStray = detail > 1 && (target !== aimedAt || offer !== offered)
      aimedAt = target
      offered = offer
    },
    early,
  )
  addEventListener(
    'click',
    event => {
      // A click from the keyboard counts as none.
      if (!isStray || event.detail === 0) return
      event.stopImmediatePropagation()
      event.preventDefault()
    },
    early,
  )
}
