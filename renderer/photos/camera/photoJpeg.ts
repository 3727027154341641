import { photoProfiles, type PhotoQuality } from './cameraSettings'

/** The largest photo that the photo cache takes, in bytes. */
export const largestPhoto = 8 * 1024 * 1024
export const photoFileTypes = ['image/jpeg', 'image/png', 'image/webp']

interface Size {
  width: number
  height: number
}

/** The picture as it is now, scaled down to the quality's size; undefined if there is no canvas. */
export function toJpeg(picture: CanvasImageSource, { width, height }: Size, quality: PhotoQuality) {
  const box = photoProfiles[quality]
  const scale = Math.min(1, box.width / width, box.height / height)
  const side = (length: number) => Math.max(1, Math.round(length * scale))
  const canvas = new OffscreenCanvas(side(width), side(height))
  const pen = canvas.getContext('2d', { alpha: false })
  if (!pen) return undefined
  // Transparent parts of the picture would become black.
  pen.fillStyle = '#fff'
  pen.fillRect(0, 0, canvas.width, canvas.height)
  pen.drawImage(picture, 0, 0, canvas.width, canvas.height)
  return canvas.convertToBlob({ type: 'image/jpeg', quality: box.jpeg })
}

/** A JPEG file stays as it is. */
export async function convertImageToJpeg(file: File, quality: PhotoQuality): Promise<Blob> {
  if (file.type === 'image/jpeg') return file
  if (!photoFileTypes.includes(file.type)) throw new Error('仅支持 JPG、PNG 或 WebP 图片')
  const bitmap = await createImageBitmap(file)
  try {
    const jpeg = await toJpeg(bitmap, bitmap, quality)?.catch(() => undefined)
    if (!jpeg) throw new Error('图片转换失败')
    return jpeg
  } finally {
    bitmap.close()
  }
}
