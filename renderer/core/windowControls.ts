/**
 * The window's buttons stand in index.html: they are there before the first screen is, and whatever becomes of it.
 * A plain browser has its own.
 */
export function bindWindowControls(): void {
  const { desktop } = window
  const operations = {
    minimize: desktop?.minimizeWindow,
    maximize: desktop?.toggleMaximizeWindow,
    close: desktop?.closeWindow,
  }
  for (const [name, operate] of Object.entries(operations)) {
    const button = document.getElementById(`${name}-window`)
    if (!operate) {
      button?.remove()
      continue
    }
    button?.addEventListener('click', () => void operate())
    // Pressing a button leaves the cursor where it is in the page.
    button?.addEventListener('mousedown', event => event.preventDefault())
  }
}
