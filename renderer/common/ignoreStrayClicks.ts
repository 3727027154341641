/**
 * Many people double-click everything. When the first click has changed the screen, the second one meets something
 * that nobody aimed at: the next garment's "−", or a material in the drawer that has just slid in. It then does nothing.
 */
export function ignoreStrayClicks(): void {
  let aimedAt: EventTarget | null = null
  let isStray = false
  const early = { capture: true }

  addEventListener(
    'mousedown',
    ({ detail, target }) => {
      isStray = detail > 1 && target !== aimedAt
      aimedAt = target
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
