import { expect, test } from 'vitest'
import { previewPaperStyle } from './paperSize'

test.each([
  [58, 200, '162px', '560px'],
  [50, 30, '189px', '113px'],
  [20, 20, '76px', '76px'],
  [320, 1000, '179px', '560px'],
  [null, undefined, '76px', '76px'],
])('%s × %s mm are drawn %s by %s', (paperWidthMm, paperHeightMm, width, height) => {
  expect(previewPaperStyle({ paperWidthMm, paperHeightMm })).toEqual({ width, height })
})
