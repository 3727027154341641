/** Fields whose content is replaced by what is typed next: figures, codes and a remembered password. */
const replaced =
  '[inputmode="decimal"], [inputmode="numeric"], [type="number"], [data-takes-scans="all"], [autocomplete="current-password"]'

const givesWay = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches(replaced)

/**
 * Selects a number when its field gets the cursor, so that typing replaces it: 80 typed behind "0.00" would become
 * 0.0080. In a field that has the cursor already, the first click leaves the number selected, and the next one sets the
 * cursor.
 */
export function selectFigures(): void {
  /** What was last clicked, if nothing was typed since. */
  let pressed: EventTarget | null = null
  /** The click that is under way leaves the number selected. */
  let staysSelected = false
  const early = { capture: true }

  addEventListener('focusin', ({ target }) => {
    // A search field is selected only by a click. If the cursor comes back in another way, as from another window, the
    // user types on.
    if (givesWay(target) && (pressed === target || !target.matches('[data-takes-scans="all"]'))) target.select()
  })
  addEventListener('focusout', ({ target }) => {
    if (pressed === target) pressed = null
  })
  // The content is new, and after a scan it may be selected: the next click is the first one again.
  addEventListener('input', () => (pressed = null), early)

  function press(event: Event): void {
    const { type, target } = event
    if (type === 'mousedown') {
      const selected = String(getSelection()).length
      staysSelected =
        pressed !== target && givesWay(target) && target === document.activeElement && selected === target.value.length
      pressed = target
    }
    // Both events are stopped, since the browser sets the cursor at either of them.
    if (staysSelected) event.preventDefault()
  }
  addEventListener('mousedown', press, early)
  addEventListener('mouseup', press, early)
}
