/** Pixels for each millimetre on the screen. */
const trueScale = 3.78
const roomWidth = 720
const roomHeight = 560

/** The paper in its true size, or as much smaller as it must be to find room. Fields may be empty while people type. */
export function previewPaperStyle({ paperWidthMm, paperHeightMm }: Record<'paperWidthMm' | 'paperHeightMm', unknown>) {
  const width = Math.max(20, Number(paperWidthMm) || 20)
  const height = Math.max(20, Number(paperHeightMm) || 20)
  const scale = Math.min(trueScale, roomWidth / width, roomHeight / height)
  return { width: `${Math.round(width * scale)}px`, height: `${Math.round(height * scale)}px` }
}
