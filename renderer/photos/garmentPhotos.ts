import type { LaundryOrderItem } from '../api/orders'
import type { GarmentImage } from '../api/photos'
import { resolveImageUrl } from '../core/resolveImageUrl'

type Photographed = Pick<LaundryOrderItem, 'images'>

/** Leaves out images without an address, which were never uploaded completely. */
export const photosOf = ({ images }: Photographed): GarmentImage[] => (images ?? []).filter(image => image.image_url)

/** The photo that stands for the garment: one from the counter, else one from before washing, else any. */
export function itemPhoto(item: Photographed): GarmentImage | undefined {
  const photos = photosOf(item)
  const ofType = (type: GarmentImage['image_type']) => photos.find(({ image_type }) => image_type === type)
  return ofType('RECEIVE') ?? ofType('BEFORE') ?? photos[0]
}

/** The addresses of all photos, the cover first. */
export function photoUrls(item: Photographed): string[] {
  const cover = itemPhoto(item)
  const photos = cover ? [cover, ...photosOf(item).filter(photo => photo !== cover)] : []
  return photos.map(({ image_url }) => resolveImageUrl(image_url))
}

export const photographedItemCount = ({ items }: { items: readonly Photographed[] }) =>
  items.filter(item => photosOf(item).length).length
