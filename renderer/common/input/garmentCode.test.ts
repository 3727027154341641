import { expect, test } from 'vitest'
import { garmentCode, isScanOf } from './garmentCode'

test.each([
  { typed: 'L1:S102:LI8X4K2M', code: 'LI8X4K2M' },
  { typed: '大衣l1:S102:li8x4k2m', code: 'li8x4k2m' },
  { typed: 'LI8X4K2M', code: 'LI8X4K2M' },
  { typed: '20:30', code: '20:30' },
  { typed: '原因:', code: '原因:' },
])('$typed looks for $code', ({ typed, code }) => expect(garmentCode(typed)).toBe(code))

test('a label that was scanned in small letters is recognised', () => {
  expect(isScanOf('l1:s102:li8x', 'LI8X')).toBe(true)
  expect(isScanOf('L1:S102:', '')).toBe(false)
})
