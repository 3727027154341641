import { saveFile } from './saveFile'

type Cell = string | number | null | undefined

/** Offers the rows as a file that spreadsheets open. */
export const saveCsv = (name: string, rows: readonly (readonly Cell[])[]) =>
  saveFile(name, new Blob([csvText(rows)], { type: 'text/csv;charset=utf-8' }))

/** With a byte-order mark for UTF-8. Every cell is in quotes, and none can be read as a formula. */
export const csvText = (rows: readonly (readonly Cell[])[]) =>
  '\ufeff' + rows.map(cells => cells.map(quoted).join(',')).join('\r\n')

function quoted(cell: Cell): string {
  const text = String(cell ?? '')
  return `"${(/^\s*[=+\-@]/.test(text) ? `'${text}` : text).replaceAll('"', '""')}"`
}
