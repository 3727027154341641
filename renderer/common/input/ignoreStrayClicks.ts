/** What a press is meant for. A button, a switch or a row to choose is one thing, whichever of its parts is hit. */
const aimOf = (target: EventTarget | null) =>
  (target instanceof Element && target.closest('button, label, .el-switch, [role="option"], tr[aria-selected]')) ||
  target

const ticked =
  'input:checked, label:has(:checked), .el-switch:has(:checked), [role="option"].is-selected, tr[aria-selected="true"]'

/**
 * What a button says that it does, and whether a switch is on. The figures in a button may change: whoever counts up
 * presses it again and again.
 */
function offerOf(aim: EventTarget | null): string {
  if (aim instanceof HTMLButtonElement) {
    return [aim.textContent?.replace(/\d/g, ''), aim.ariaPressed, aim.ariaExpanded].join()
  }
  return String(aim instanceof Element && aim.matches(ticked))
}

/**
 * Many people double-click everything. The second click does nothing if the first one has changed what it meets: it would
 * hit the next garment's "−", a material in the drawer that has just slid in, or the same button, and undo what that did.
 * Quick fingers on neighbouring keys count as double clicks, too; there the first key still stands.
 */
export function ignoreStrayClicks(): void {
  let last = { aim: null as EventTarget | null, offer: '', x: 0, y: 0 }
  let isStray = false
  const early = { capture: true }

  addEventListener(
    'mousedown',
    ({ detail, target, clientX: x, clientY: y }) => {
      const aim = aimOf(target)
      const offer = offerOf(aim)
      const stands = () => aimOf(document.elementFromPoint(last.x, last.y)) === last.aim
      isStray = detail > 1 && !(aim === last.aim ? offer === last.offer : stands())
      last = { aim, offer, x, y }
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
