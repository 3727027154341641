// For the tests of this folder: a photo, its owner, and the steps of its upload.
import { createHash, randomBytes } from 'node:crypto'
import type { CameraPhotoSaveRequest, CameraPhotoTaskTransition } from '../../bridge/desktop-api'

export const scope = {
  serverOrigin: 'https://laundry.example/adminapi',
  siteId: 1,
  workspaceType: 'STORE',
  workspaceId: 2,
} as const

export const request = {
  ...scope,
  parentId: 30,
  targetType: 'ORDER_ITEM',
  targetId: 400,
  imageType: 'DEFECT',
} satisfies CameraPhotoSaveRequest

export function jpeg(size = 1000): Uint8Array {
  const bytes = new Uint8Array(size)
  bytes.set([0xff, 0xd8, 0xff].slice(0, size))
  return bytes
}

/** A photo with a checksum of its own, so that a test can tell whether all of it is there. */
export function sealedJpeg(): Uint8Array {
  const picture = randomBytes(1_500_000)
  return Buffer.concat([jpeg(3), seal(picture), picture])
}
export const isWhole = (photo: Buffer) => seal(photo.subarray(35)).equals(photo.subarray(3, 35))
const seal = (picture: Buffer) => createHash('sha256').update(picture).digest()

export const uploadSteps: CameraPhotoTaskTransition[] = [
  { expectedStatus: 'pending', status: 'authorizing' },
  { expectedStatus: 'authorizing', status: 'uploading', ossKey: 'photos/1.jpg' },
  { expectedStatus: 'uploading', status: 'uploaded' },
  { expectedStatus: 'uploaded', status: 'confirming' },
  { expectedStatus: 'confirming', status: 'confirmed', attId: 7, serverImageId: 8, serverImageUrl: 'image/1.jpg' },
]
