import { expect, test } from 'vitest'
import type { OutboundItem } from '../../api/outbound'
import { type ItemFilter, progressOf, visibleItems } from './verification'

const item = (id: number, service_name = '大衣') =>
  ({ factory_order_item_id: id, item_code: `LI${id}`, factory_item_code: `F${id}`, service_name }) as OutboundItem

test.each<[ItemFilter, string, number[]]>([
  ['all', '', [1, 2, 3, 9]],
  ['scanned', '', [2, 9]],
  ['pending', '', [1, 3]],
  ['all', ' li2 f2 衬', [2]],
])('%s, searched for "%s", shows %j', (filter, search, ids) => {
  const verified = new Map([9, 2].map(id => [id, item(id, '衬衫')]))
  const shown = visibleItems(
    [1, 2, 3].map(id => item(id)),
    verified,
    filter,
    search,
  )
  expect(shown.map(one => one.factory_order_item_id)).toEqual(ids)
})

test.each([
  [0, 0, 0],
  [1, 3, 33],
  [2, 3, 67],
  [199, 200, 99],
  [200, 200, 100],
])('%d of %d is %d %%', (verified, total, percent) => expect(progressOf(verified, total)).toBe(percent))
