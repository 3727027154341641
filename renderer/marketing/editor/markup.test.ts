import { expect, test } from 'vitest'
import { tidied } from './markup'

test.each([
  ['<p>A<b></b><i class="x"><b></b></i></p><p></p>', '<p>A</p><p></p>'],
  ['<span style="color: rgb(255, 0, 16)">rgb(1, 2, 3)</span>', '<span style="color: #ff0010">rgb(1, 2, 3)</span>'],
])('%s is saved as %s', (written, saved) => {
  expect(tidied(written)).toBe(saved)
})
