/** A CSV file for spreadsheets: with a byte-order mark, all cells in quotes, and none that reads as a formula. */
export function csvFile(rows: (string | number)[][]): File {
  const cell = (value: string | number) => {
    const text = String(value)
    return `"${(/^\s*[=+\-@]/.test(text) ? `'${text}` : text).replaceAll('"', '""')}"`
  }
  const lines = rows.map(row => row.map(cell).join(',') + '\r\n')
  return new File(['\ufeff', ...lines], 'export.csv', { type: 'text/csv;charset=utf-8' })
}
