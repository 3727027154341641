import { openLayers } from '../../common/input/openLayers'

/** After a click on a tab or a row, the next garment's code must go where codes are taken, unless it has opened something. */
export function returnCursor({ target }: Event, scanner: { focus: () => void } | null): void {
  const isPress = target instanceof Element && target.closest('button, a') && !target.closest('input, textarea')
  if (isPress && !openLayers().length) scanner?.focus()
}
