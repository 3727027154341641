import { expect, test } from 'vitest'
import { resolveImageUrl } from './resolveImageUrl'
import { publicApiBaseUrl, settings } from './settings'

const adminApiUrl = 'https://api.example.com/adminapi/'

test.each([
  ['upload/a.png', 'https://img.example.com//', 'https://img.example.com/upload/a.png'],
  ['/upload/a.png', ' ', 'https://api.example.com/upload/a.png'],
  ['HTTPS://other.example.com/a.png', '', 'HTTPS://other.example.com/a.png'],
  ['//other.example.com/a.png', '', 'https://other.example.com/a.png'],
  ['/assets/hanger.png', 'https://img.example.com', '/assets/hanger.png'],
  ['  ', 'https://img.example.com', 'fallback.png'],
  [null, '', 'fallback.png'],
])('picture %j on host %j: %s', (value, imageHost, address) => {
  expect(resolveImageUrl(value, 'fallback.png', { ...settings, imageHost, adminApiUrl })).toBe(address)
})

test.each([
  ['', adminApiUrl, 'https://api.example.com/api/'],
  [' ', 'https://example.com/site/AdminApi', 'https://example.com/site/api/'],
  ['', 'https://example.com/v1/', 'https://example.com/v1/'],
  ['https://public.example.com/api', adminApiUrl, 'https://public.example.com/api/'],
])('public address %j beside %s: %s', (publicApiUrl, admin, address) => {
  expect(publicApiBaseUrl({ ...settings, publicApiUrl, adminApiUrl: admin })).toBe(address)
})
