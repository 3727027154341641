/** Fails when the computer or the browser refuses; the caller tells the user what to do then. */
export async function copyText(text: string): Promise<void> {
  await (window.desktop ? window.desktop.writeClipboardText(text) : navigator.clipboard.writeText(text))
}
