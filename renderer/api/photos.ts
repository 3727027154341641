import type { PhotoImageType } from '../../bridge/desktop-api'
import { del, post, upload } from '../core/client'

/** A garment's photo as the back-end keeps it. Times are Unix seconds. */
export interface GarmentImage {
  id: number
  att_id: number
  /** A path, shown through `resolveImageUrl`. */
  image_url: string
  image_type: PhotoImageType
  /** The photo cache's id, when the photo came from there. */
  photo_id?: string
  captured_at?: number
  create_time: number
  description?: string
}

export interface PhotoUploadAuthorizeRequest {
  photo_id: string
  file_size: number
  image_type: PhotoImageType
}

/** How and where the photo's bytes go to object storage. */
export interface PhotoUploadAuthorization {
  photo_id: string
  image_type: PhotoImageType
  oss_key: string
  method: string
  upload_url: string
  headers: Record<string, string>
}

export interface PhotoUploadConfirmRequest {
  photo_id: string
  oss_key: string
  image_size: number
  captured_at: number
  image_type: PhotoImageType
  description: string
  sort: number
}

/** Stores a picture, which `addOrderItemImage` then adds to a garment. */
export const uploadOrderImage = (file: File) =>
  upload<{ att_id?: number | string }>('sys/image', { file, is_attachment: '1' })

export const addOrderItemImage = (itemId: number, attId: number | string, imageType: PhotoImageType) =>
  post<GarmentImage>(`laundry/order/item/${itemId}/image`, {
    att_id: attId,
    image_type: imageType,
    description: '',
    sort: 0,
  })

export const deleteOrderItemImage = (itemId: number, imageId: number) =>
  del(`laundry/order/item/${itemId}/image/${imageId}`)

export const authorizeOrderPhotoUpload = (itemId: number, photo: PhotoUploadAuthorizeRequest) =>
  post<PhotoUploadAuthorization>(`laundry/order/item/${itemId}/image/upload-authorize`, photo)

export const confirmOrderPhotoUpload = (itemId: number, photo: PhotoUploadConfirmRequest) =>
  post<GarmentImage>(`laundry/order/item/${itemId}/image`, photo)
