import { createHash } from 'node:crypto'
import type { PhotoTargetType, WorkspaceKind } from '../../bridge/desktop-api'

/** The garment that a photo shows: an item of a store's order or of a factory's order. */
export interface PhotoTarget {
  siteId: number
  workspaceType: WorkspaceKind
  workspaceId: number
  targetType: PhotoTargetType
  parentId: number
  targetId: number
}

export interface PhotoPathOwner extends PhotoTarget {
  photoId: string
  serverKey: string | null
}

export const targetTypeOf = { STORE: 'ORDER_ITEM', FACTORY: 'FACTORY_ORDER_ITEM' } as const

const uuid = '[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}'
const id = '[1-9]\\d*'
export const photoIdPattern = new RegExp(`^${uuid}$`)
const legacyPhotoPathPattern = new RegExp(
  `^(?<site>${id})/(?<workspace>${id})/(?<parent>${id})/(?<target>${id})/(?<photoId>${uuid})\\.jpg$`,
  'i',
)
const workspacePhotoPathPattern = new RegExp(
  `^v2/(?<key>[0-9a-f]{16})/(?<site>${id})/(?<workspaceType>store|factory)/(?<workspace>${id})/` +
    `(?<targetType>order_item|factory_order_item)/(?<parent>${id})/(?<target>${id})/(?<photoId>${uuid})\\.jpg$`,
  'i',
)

export const serverKey = (origin: string) => createHash('sha256').update(origin).digest('hex').slice(0, 16)

/** The path names the photo's owner, so that it is known even if the record is lost. */
export function photoPath(photoId: string, owner: PhotoTarget & { serverOrigin: string | null }): string {
  const { serverOrigin, siteId, workspaceType, workspaceId, targetType, parentId, targetId } = owner
  const folders = serverOrigin
    ? ['v2', serverKey(serverOrigin), siteId, workspaceType, workspaceId, targetType, parentId, targetId]
    : [siteId, workspaceId, parentId, targetId]
  return [...folders, `${photoId}.jpg`].join('/').toLowerCase()
}

/** Reads a path below the cache's folder. Undefined if it isn't a photo's. */
export function parsePhotoPath(path: string): PhotoPathOwner | undefined {
  const parts = (legacyPhotoPathPattern.exec(path) ?? workspacePhotoPathPattern.exec(path))?.groups
  if (!parts) return undefined
  const workspaceType = parts.workspaceType?.toLowerCase() === 'factory' ? 'FACTORY' : 'STORE'
  const targetType = targetTypeOf[workspaceType]
  if (parts.targetType && parts.targetType.toUpperCase() !== targetType) return undefined
  const owner = {
    photoId: String(parts.photoId).toLowerCase(),
    serverKey: parts.key?.toLowerCase() ?? null,
    siteId: Number(parts.site),
    workspaceType,
    workspaceId: Number(parts.workspace),
    targetType,
    parentId: Number(parts.parent),
    targetId: Number(parts.target),
  } as const
  const ids = [owner.siteId, owner.workspaceId, owner.parentId, owner.targetId]
  return ids.every(Number.isSafeInteger) ? owner : undefined
}
