import type { PrinterRoleConfig } from '../../bridge/desktop-api'

/**
 * The space to leave empty at each side of a receipt. The printer's head is narrower than the paper, 48 mm on a roll of
 * 58 mm and 72 mm on one of 80 mm: what lies beside it, such as the last digits of a price, isn't printed.
 */
export function sideMargin(paperWidth: number): number {
  const head = [48, 72].find(width => paperWidth > width && paperWidth <= width + 10) ?? paperWidth
  return Math.max(3, (paperWidth - head) / 2)
}

/** On narrow paper a tag's lines have no headings. */
const whenNarrow = '.tag b:not(.price) { display: none }'
/** On low paper a wash label's last line may lose its end, such as the time of day. */
const whenLow = '.status { max-height: 1.35em; overflow: hidden }'

/**
 * Each document's padding of 3 mm includes the paper's margin of 2 mm: printing without printer margins may drop a
 * margin of the page itself. The padding is repeated where a long receipt runs on to the next page. The scale of a
 * label's text is set by `fitLabels`.
 */
export const printStyle = ({ paperWidthMm, paperHeightMm }: PrinterRoleConfig) => `
@page { margin: 0 }
@media screen { body { width: ${paperWidthMm}mm } }
* { box-sizing: border-box; margin: 0; padding: 0 }
body { color: #111; font: 11px/1.5 "Microsoft YaHei", sans-serif; font-variant-numeric: tabular-nums; overflow-wrap: anywhere }
.document { padding: 3mm; box-decoration-break: clone; break-after: page }
.document:last-of-type { break-after: auto }
.receipt { padding-inline: ${sideMargin(paperWidthMm)}mm }

h1 { margin-bottom: 3mm; font-size: 18px; line-height: 1.25; text-align: center }
hr { margin: 2mm 0; border: 0; border-top: 1px dashed #444 }
.item { display: flex; justify-content: space-between; gap: 2mm; break-inside: avoid }
.item + .item { margin-top: 1mm }
.item b { white-space: nowrap }
.total b { font-size: 14px; line-height: 1 }
.small { font-size: 9px }

.label { display: flex; align-items: center; gap: 2mm; height: calc(${paperHeightMm}mm - 1px); overflow: hidden; font-size: 10px }
.code { flex: none; width: 18mm; text-align: center; font-size: 9px; line-height: 1.2 }
.code b {
  display: -webkit-box;
  -webkit-box-orient: vertical;
  -webkit-line-clamp: 2;
  max-height: round(down, ${paperHeightMm - 20.5}mm, 1.2em);
  overflow: hidden;
}
.code img { display: block; width: 18mm; height: 18mm; margin-bottom: 0.5mm; image-rendering: pixelated }
.text {
  --scale: 1;
  flex: none;
  width: calc(${paperWidthMm - 26}mm / var(--scale));
  max-height: calc(${paperHeightMm - 6}mm / var(--scale));
  overflow: hidden;
  transform: scale(var(--scale));
  transform-origin: left;
}

.text span:not(.name), .price { white-space: nowrap }
.name, .status { word-break: keep-all }
.garment { display: -webkit-box; -webkit-box-orient: vertical; overflow: hidden }

.wash { line-height: 1.35 }
.title b { margin-right: calc(2mm / var(--scale)); font-size: 14px; line-height: 1 }

.tag { font-size: 8px; line-height: 1.5 }
${paperWidthMm < 45 ? whenNarrow : ''}
${paperHeightMm < 30 ? whenLow : ''}
.price { margin-left: calc(1mm / var(--scale)) }
`
