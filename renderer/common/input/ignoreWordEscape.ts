/**
 * Escape takes back the word that an input method has half written. That press is the input method's own: the dialog
 * around the field stays open, and keeps all that was typed.
 */
export function ignoreWordEscape(): void {
  addEventListener(
    'keydown',
    event => {
      const isWordKey = event.isComposing || event.key === 'Process'
      if (isWordKey && [event.code, event.key].includes('Escape')) event.stopPropagation()
    },
    { capture: true },
  )
}
