/**
 * Connects the window's buttons. They are part of index.html, so they are there before the first screen, and even if
 * that fails. A plain browser has its own, and these are removed.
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
