import type { PhotoImageType } from '../../../bridge/desktop-api'
import type { LaundryOrder, LaundryOrderItem, OrderStatus } from '../../api/orders'
import type { GarmentImage } from '../../api/photos'
import { matches } from '../../common/lists/matches'
import { resolveImageUrl } from '../../core/resolveImageUrl'
import { photographedItemCount, photosOf } from '../garmentPhotos'

/** When a photo was taken, in the order of a garment's stay. */
export const photoStages = [
  { type: 'RECEIVE', label: '收衣照' },
  { type: 'DEFECT', label: '瑕疵照' },
  { type: 'BEFORE', label: '洗前照' },
  { type: 'AFTER', label: '洗后照' },
] as const
export type PhotoStage = (typeof photoStages)[number]['type']

export const stageLabel = (type: string) => photoStages.find(stage => stage.type === type)?.label ?? '未上传'

export interface OrderImagePhoto {
  item: LaundryOrderItem
  image: GarmentImage
  imageUrl: string
}

/** The card that shows an order's photos. */
export interface OrderImageRecord {
  order: LaundryOrder
  photos: OrderImagePhoto[]
  completeness: 'none' | 'incomplete' | 'complete'
  expected: number
  uploaded: number
  /** The garment that the card describes: that of the first photo. */
  shown: LaundryOrderItem
  /** The garment that gets the next photo from the card: the first one without a photo, else the shown one. */
  item: LaundryOrderItem
  customer: string
}

/** An order without garments has no card. */
export function orderImageRecord(order: LaundryOrder): OrderImageRecord[] {
  const { items = [], customer_name } = order
  const photos = items.flatMap(item =>
    photosOf(item).map(image => ({ item, image, imageUrl: resolveImageUrl(image.image_url) })),
  )
  const shown = photos[0]?.item ?? items[0]
  if (!shown) return []
  const uploaded = photographedItemCount({ items })
  return [
    {
      order,
      photos,
      completeness: uploaded === 0 ? 'none' : uploaded === items.length ? 'complete' : 'incomplete',
      expected: items.length,
      uploaded,
      shown,
      item: items.find(item => !photosOf(item).length) ?? shown,
      customer: customer_name || '散客',
    },
  ]
}

/** The stage of a card is that of its first photo. */
export const recordStage = ({ photos }: OrderImageRecord): string => photos[0]?.image.image_type ?? ''

/** If every garment has a photo, the next one is of the same stage as the card, else it is one from the counter. */
export const typeOfNextPhoto = (record: OrderImageRecord): PhotoImageType =>
  (record.completeness === 'complete' && photoStages.find(({ type }) => type === recordStage(record))?.type) ||
  'RECEIVE'

export type Completeness = '' | 'some' | 'none' | 'incomplete'

export interface AppliedFilters {
  keyword: string
  order_status: OrderStatus | ''
  store_id: number
  start_time: number
  end_time: number
}

/**
 * Whether a card fits the filters. The back-end's keyword also searches what cards don't show, and that isn't what the
 * clerk looked for.
 */
export function fitsFilters({ order, customer }: OrderImageRecord, applied: AppliedFilters): boolean {
  const { keyword, order_status, store_id, start_time, end_time } = applied
  return (
    matches(keyword, order.customer_mobile, customer, order.order_no) &&
    (!order_status || order.order_status === order_status) &&
    (!store_id || order.store_id === store_id) &&
    (!end_time || (order.create_time >= start_time && order.create_time <= end_time))
  )
}

/** "有图片" includes orders of which only some garments have photos. */
export function fitsSegment(record: OrderImageRecord, completeness: Completeness, stage: PhotoStage | ''): boolean {
  return (
    (!completeness || (completeness === 'some' ? record.uploaded > 0 : record.completeness === completeness)) &&
    (!stage || record.photos.some(({ image }) => image.image_type === stage))
  )
}
