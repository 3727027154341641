import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { expect, test, vi } from 'vitest'
import { mayLoad, mayNavigate } from './interface-page'

vi.mock('electron', () => ({ app: {} }))

const folder = resolve('/opt/澄岚/build/renderer')
const files = pathToFileURL(folder).href
const own = `${files}/index.html`
const foreign = pathToFileURL(resolve('/home/clerk/index.html')).href
const development = 'http://localhost:5173'

test.each([
  [own, own, true],
  [own, `${own}?from=login#/orders`, true],
  [own, foreign, false],
  [own, own.replace('file://', 'file://share'), false],
  [own, 'https://example.com/', false],
  [own, 'not an address', false],
  [development, 'http://localhost:5173/#/orders', true],
  [development, 'http://localhost:51730/', false],
  [development, 'http://localhost:5173.example.com/', false],
  [development, own, false],
])('a window on %s may go to %s: %s', (home, address, expected) => {
  expect(mayNavigate(address, home)).toBe(expected)
})

test.each([
  [`${files}/pdf/cmaps/UniGB-UTF16-H.bcmap`, true],
  [own, true],
  ['https://img.example.com/coat.jpg', true],
  ['blob:file:///0b1c', true],
  ['file://share/coat.jpg', false],
  [foreign, false],
  [`${files}/../main/main.cjs`, false],
  [`${files}/..%2fmain/main.cjs`, false],
])('the page may load %s: %s', (address, expected) => {
  expect(mayLoad(address, folder)).toBe(expected)
})
