import type { PageResult } from '../core/client'

// The back-end leaves out what is empty, or sends null. Records are made whole where they are asked for, so that no
// screen has to think of it.

export const withLists = <Row extends object>(row: Row, ...fields: (keyof Row)[]): Row => ({
  ...row,
  ...Object.fromEntries(fields.map(field => [field, row[field] ?? []])),
})

export const wholePage = <Row, More>(page: PageResult<Row> & More, whole: (row: Row) => Row) => ({
  ...page,
  data: (page?.data ?? []).map(whole),
})
