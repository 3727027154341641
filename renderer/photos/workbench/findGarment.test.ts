import { expect, test } from 'vitest'
import { findGarment } from './findGarment'

test.each([
  ['li000012', 'LI000012'],
  [' L1:S102:li000012 ', 'LI000012'],
  ['L1:S102:XLI000012', undefined],
  ['L1:S102:', undefined],
  ['', undefined],
])('the scanned text %j is the garment %s', (scanned, code) => {
  expect(findGarment([{ item_code: '' }, { item_code: 'LI000012' }], scanned)?.item_code).toBe(code)
})
