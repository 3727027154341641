import { expect, test } from 'vitest'
import { fullAddress, tidied } from './markup'

test.each([
  ['<p>A<b></b><i class="x"><b></b></i></p><p></p>', '<p>A</p><p></p>'],
  ['<span style="color: rgb(255, 0, 16)">rgb(1, 2, 3)</span>', '<span style="color: #ff0010">rgb(1, 2, 3)</span>'],
])('%s is saved as %s', (written, saved) => {
  expect(tidied(written)).toBe(saved)
})

test.each([
  ['www.example.com/a?b=1', 'https://www.example.com/a?b=1'],
  ['http://example.com', 'http://example.com'],
  ['/pages/store', '/pages/store'],
  ['tel:400.820.8820', 'tel:400.820.8820'],
])('a link to %s leads to %s', (typed, address) => {
  expect(fullAddress(typed)).toBe(address)
})
