// The back-end leaves out what is empty, or sends null. Records are made whole where they are asked for, so that no
// screen has to think of it.

const filled = <Row extends object>(row: Row, fields: (keyof Row)[], empty: unknown): Row => ({
  ...row,
  ...Object.fromEntries(fields.map(field => [field, row[field] ?? empty])),
})

export const withLists = <Row extends object>(row: Row, ...fields: (keyof Row)[]) => filled(row, fields, [])
export const withTexts = <Row extends object>(row: Row, ...fields: (keyof Row)[]) => filled(row, fields, '')

/** The named fields of the row as numbers, since they may come as texts. */
export const numbers = <Row, Field extends keyof Row>(row: Row, ...fields: Field[]) =>
  Object.fromEntries(fields.map(field => [field, Number(row[field])])) as Pick<Row, Field>
