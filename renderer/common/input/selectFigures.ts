/** The next customer's number takes the place of the former one, and so does a password that the computer remembers. */
const figures =
  '[inputmode="decimal"], [inputmode="numeric"], [type="number"], [data-takes-scans="all"], [autocomplete="current-password"]'

const isFigure = (target: EventTarget | null): target is HTMLInputElement =>
  target instanceof HTMLInputElement && target.matches(figures)

/**
 * What is typed into a figure takes its place. Behind the "0.00" that stands there, 80 would become 0.0080. The first
 * press into one that has the cursor already leaves it selected, too; the next one sets the cursor.
 */
export function selectFigures(): void {
  /** The mouse was last pressed there, and nothing was typed since. */
  let pressed: EventTarget | null = null
  /** The press that is under way doesn't set the cursor. */
  let staysSelected = false
  const early = { capture: true }

  addEventListener('focusin', ({ target }) => {
    // Whoever comes back to a search otherwise, as from another window, types on.
    if (isFigure(target) && (pressed === target || !target.matches('[data-takes-scans="all"]'))) target.select()
  })
  addEventListener('focusout', ({ target }) => {
    if (pressed === target) pressed = null
  })
  // What stands there now is new: the press was for something else.
  addEventListener('input', () => (pressed = null), early)

  function press(event: Event): void {
    const { type, target } = event
    if (type === 'mousedown') {
      const selected = String(getSelection()).length
      staysSelected =
        pressed !== target && isFigure(target) && target === document.activeElement && selected === target.value.length
      pressed = target
    }
    // The browser sets the cursor at either of them.
    if (staysSelected) event.preventDefault()
  }
  addEventListener('mousedown', press, early)
  addEventListener('mouseup', press, early)
}
