import { expect, test } from 'vitest'
import { buildMobilePhotoUploadUrl } from './mobilePhotoUploadUrl'

const page = 'https://m.example.com/admin-wap/'

test.each([
  [`${page}#/pages/scan/upload`, 0, `${page}#/pages/scan/upload?order_id=35`],
  [` ${page}#/pages/scan/upload `, 7, `${page}#/pages/scan/upload?order_id=35&item_id=7`],
  [`${page}#/upload?order_id=1&from=pos&item_id=2`, 0, `${page}#/upload?order_id=35&from=pos`],
  [`${page}?item_id=2&a=b`, 7, `${page}?item_id=7&a=b&order_id=35`],
  [`${page}#`, 0, `${page}?order_id=35#`],
])('the page %s for garment %i: %s', (configured, itemId, address) => {
  expect(buildMobilePhotoUploadUrl(configured, 35, itemId)).toBe(address)
})

test.each([
  [page, 0, 0],
  [page, 1.5, 0],
  [page, 35, -1],
  [' ', 35, 0],
  ['m.example.com', 35, 0],
  ['file:///admin-wap', 35, 0],
  [`${page}#?a=b`, 35, 0],
])('no address for page %j, order %d, garment %d', (configured, orderId, itemId) => {
  expect(() => buildMobilePhotoUploadUrl(configured, orderId, itemId)).toThrow()
})
