// The back-end leaves out what is empty, or sends null. Records are made whole where they are asked for, so that no
// screen has to think of it.

const filled = <Row extends object>(row: Row, fields: (keyof Row)[], empty: unknown): Row => ({
  ...row,
  ...Object.fromEntries(fields.map(field => [field, row[field] ?? empty])),
})

export const withLists = <Row extends object>(row: Row, ...fields: (keyof Row)[]) => filled(row, fields, [])
export const withTexts = <Row extends object>(row: Row, ...fields: (keyof Row)[]) => filled(row, fields, '')
