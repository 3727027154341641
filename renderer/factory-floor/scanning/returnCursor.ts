import { openLayers } from '../../common/input/openLayers'

/** After a click on a tab or a row the cursor returns to the scan field for the next scan, unless a dialog opened. */
export function returnCursor({ target }: Event, scanner: { focus: () => void } | null): void {
  const isPress = target instanceof Element && target.closest('button, a') && !target.closest('input, textarea')
  if (isPress && !openLayers().length) scanner?.focus()
}
