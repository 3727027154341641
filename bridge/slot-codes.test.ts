import { expect, test } from 'vitest'
import { displaySlotCode, storedSlotCode } from './slot-codes'

test.each([
  // as it comes, shown, sent
  ['CS12-000088', 'CS12-088', 'CS12-000088'],
  ['CS12-088', 'CS12-088', 'CS12-000088'],
  ['CS12-0000', 'CS12-000', 'CS12-000000'],
  ['CS012-7', 'CS012-007', 'CS012-7'],
  ['CS12-88', 'CS12-088', 'CS12-88'],
  ['CS1-1234567', 'CS1-1234567', 'CS1-1234567'],
  ['cs12-088', 'cs12-088', 'cs12-088'],
  [' CS12-088', ' CS12-088', ' CS12-088'],
  ['A-18', 'A-18', 'A-18'],
  [null, '', ''],
])('%s is shown as %s and sent as %s', (code, shown, sent) => {
  expect([displaySlotCode(code), storedSlotCode(code)]).toEqual([shown, sent])
})
