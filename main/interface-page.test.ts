import { expect, test, vi } from 'vitest'
import { mayLoad, mayNavigate } from './interface-page'

vi.mock('electron', () => ({ app: {} }))

const own = 'file:///opt/%E6%BE%84%E5%B2%9A/build/renderer/index.html'
const development = 'http://localhost:5173'

test.each([
  [own, own, true],
  [own, `${own}?from=login#/orders`, true],
  [own, 'file:///home/clerk/Downloads/index.html', false],
  [own, 'file://share/opt/%E6%BE%84%E5%B2%9A/build/renderer/index.html', false],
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
  ['file:///opt/%E6%BE%84%E5%B2%9A/build/renderer/pdf/cmaps/UniGB-UTF16-H.bcmap', true],
  [own, true],
  ['https://img.example.com/coat.jpg', true],
  ['blob:file:///0b1c', true],
  ['file://share/coat.jpg', false],
  ['file:///home/clerk/passwords.txt', false],
  ['file:///opt/%E6%BE%84%E5%B2%9A/build/renderer/../main/main.cjs', false],
  ['file:///opt/%E6%BE%84%E5%B2%9A/build/renderer/..%2fmain/main.cjs', false],
])('the page may load %s: %s', (address, expected) => {
  expect(mayLoad(address, '/opt/澄岚/build/renderer')).toBe(expected)
})
