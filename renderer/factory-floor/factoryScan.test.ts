import { expect, test } from 'vitest'
import { isRecentFactoryScan, normalizeFactoryScan } from './factoryScan'

test.each([
  [' l1:ab:c001\n', 'L1:AB:C001'],
  ['\u00a0\t ', ''],
])('%j is the code %j', (text, code) => expect(normalizeFactoryScan(text)).toBe(code))

const last = { code: 'L1:AB:C001', scannedAt: 10_000 }
test.each([
  { recent: last, text: ' l1:ab:c001 ', after: 1499, is: true },
  { recent: last, text: ' l1:ab:c001 ', after: 1500, is: false },
  { recent: last, text: 'L1:AB:C002', after: 10, is: false },
  { recent: last, text: 'L1:AB:C001', after: 2000, windowMs: 3000, is: true },
  { recent: { ...last, code: '' }, text: ' ', after: 10, is: false },
  { recent: null, text: 'L1:AB:C001', after: 10, is: false },
])('$text, $after ms after $recent.code: $is', ({ recent, text, after, windowMs, is }) =>
  expect(isRecentFactoryScan(recent, text, 10_000 + after, windowMs)).toBe(is),
)
