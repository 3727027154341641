/** What a press is meant for. A button, a switch or a row to choose is one thing, whichever of its parts is hit. */
const aimOf = (target: EventTarget | null) =>
  (target instanceof Element && target.closest('button, label, .el-switch, [role="option"], tr[aria-selected]')) ||
  target

const ticked =
  'input:checked, label:has(:checked), .el-switch:has(:checked), [role="option"].is-selected, tr[aria-selected="true"]'

/**
 * What a press would do: the text and state of a button, or whether a switch is on. Digits don't count, since a button
 * that counts up is pressed again and again.
 */
function offerOf(aim: EventTarget | null): string {
  if (aim instanceof HTMLButtonElement) {
    return [aim.textContent?.replace(/\d/g, ''), aim.ariaPressed, aim.ariaExpanded].join()
  }
  return String(aim instanceof Element && aim.matches(ticked))
}

/**
 * Many people double-click everything. The second click does nothing if the first one has changed what is under the
 * pointer: it would hit the next garment's "−", a material in the drawer that has just slid in, or the same button, and
 * undo what that did. Quick presses on two neighbouring buttons also come as a double click. They count, since the
 * first button is still in its place.
 */
export function ignoreStrayClicks(): void {
  let last = { aim: null as EventTarget | null, offer: '', x: 0, y: 0 }
  let isStray = false
  const early = { capture: true }

  addEventListener(
    'mousedown',
    event => {
      const { detail, target, clientX: x, clientY: y } = event
      const aim = aimOf(target)
      const offer = offerOf(aim)
      const stands = () => aimOf(document.elementFromPoint(last.x, last.y)) === last.aim
      // The first click may have closed a dialog that is still fading.
      const isFading = target instanceof Element && target.closest('[class*="-leave-active"]') !== null
      // A third click on what the second one has hit by mistake is as stray as that.
      const counts = aim === last.aim ? !isStray && offer === last.offer : stands()
      isStray = detail > 1 && (isFading || !counts)
      last = { aim, offer, x, y }
      // The press would take the cursor away from the fields of a dialog or screen that has just opened.
      if (isStray) event.preventDefault()
    },
    early,
  )
  addEventListener(
    'click',
    event => {
      // `detail` is 0 for a click that comes from the keyboard.
      if (!isStray || event.detail === 0) return
      event.stopImmediatePropagation()
      event.preventDefault()
    },
    early,
  )
}
