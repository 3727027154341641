import { expect, test } from 'vitest'
import type { PhotoImageType } from '../../../bridge/desktop-api'
import type { LaundryOrder, LaundryOrderItem } from '../../api/orders'
import { fitsFilters, fitsSegment, orderImageRecord, typeOfNextPhoto } from './imageRecords'

const garment = (id: number, ...stages: PhotoImageType[]) =>
  ({
    id,
    images: stages.map(image_type => ({ image_type, image_url: image_type === 'OTHER' ? '' : 'photo.jpg' })),
  }) as LaundryOrderItem

const recordOf = (...items: LaundryOrderItem[]) =>
  orderImageRecord({ order_no: 'LD7', customer_name: '', customer_mobile: '', items } as LaundryOrder)[0]!

test.each([
  {
    items: [garment(1, 'OTHER'), garment(2, 'AFTER'), garment(3)],
    uploaded: 1,
    is: 'incomplete',
    to: 1,
    as: 'RECEIVE',
  },
  { items: [garment(1, 'AFTER'), garment(2, 'DEFECT')], uploaded: 2, is: 'complete', to: 1, as: 'AFTER' },
  { items: [garment(1), garment(2)], uploaded: 0, is: 'none', to: 1, as: 'RECEIVE' },
] as const)('$uploaded of its garments photographed: $is; the next photo is $as', ({ items, uploaded, is, to, as }) => {
  const record = recordOf(...items)
  expect(record).toMatchObject({ uploaded, completeness: is, item: { id: to } })
  expect(typeOfNextPhoto(record)).toBe(as)
  expect(fitsSegment(record, 'some', '')).toBe(uploaded > 0)
  expect(fitsSegment(record, '', 'AFTER')).toBe(uploaded > 0)
})

test('an order without garments has no card, nor has one that was found by something that cards don’t show', () => {
  expect(orderImageRecord({ items: [] as LaundryOrderItem[] } as LaundryOrder)).toEqual([])
  const applied = { order_status: '', store_id: 0, start_time: 0, end_time: 0 } as const
  const isShown = (keyword: string) => fitsFilters(recordOf(garment(1)), { ...applied, keyword })
  expect([isShown('ld7'), isShown('散客'), isShown('备注')]).toEqual([true, true, false])
})
