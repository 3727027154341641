/** After a click on a tab or a row, the next garment's code must go where codes are taken. */
export function returnCursor({ target }: Event, scanner: { focus: () => void } | null): void {
  if (target instanceof Element && target.closest('button, a') && !target.closest('input, textarea')) scanner?.focus()
}
