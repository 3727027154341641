import { openLayers } from './openLayers'

/**
 * When a dialog closes, the button that has opened it may be gone. Nothing has the focus then, and Tab would lead to
 * the screen behind a dialog that is still open.
 */
export function keepTabInDialog(): void {
  addEventListener(
    'keydown',
    ({ key }) => {
      if (key !== 'Tab' || document.activeElement !== document.body) return
      openLayers().at(-1)?.querySelector<HTMLElement>('[tabindex="-1"]')?.focus()
    },
    { capture: true },
  )
}
