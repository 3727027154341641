import { openLayers } from './openLayers'

/**
 * What has opened a dialog may be gone when it closes. The cursor is nowhere then, and Tab would lead to what lies
 * behind the dialog that is still open.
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
