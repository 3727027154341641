import type { CameraPhotoTaskTransition, PhotoImageType, WorkspaceKind } from '../../bridge/desktop-api'
import { byteContent } from '../byte-content'
import { isObject } from '../is-object'
import { photoIdPattern, targetTypeOf, type PhotoTarget } from './photo-path'
import { resumePoints, taskStatuses } from './task-states'
import { isOneOf, normalizeServerOrigin, positiveInteger, serverIdOrNull, textOrNull, timeOrNull } from './values'

// Checks what the page sends, and brings both forms of a request into one.

/** Without a server it is the short form of older versions, which means the store on any server. */
export interface PhotoScope {
  serverOrigin: string | null
  siteId: number
  workspaceType: WorkspaceKind
  workspaceId: number
}

export interface PhotoOwner extends PhotoTarget {
  serverOrigin: string | null
  imageType: PhotoImageType
}

export const maxPhotoBytes = 8 * 1024 * 1024
export const imageTypes = ['RECEIVE', 'DEFECT', 'BEFORE', 'AFTER', 'ABNORMAL', 'OTHER'] as const

export function normalizeScope(value: unknown): PhotoScope {
  if (!isObject(value)) throw new Error('照片任务范围无效')
  if (isFullForm(value)) return fullScope(value)
  return {
    serverOrigin: null,
    siteId: positiveInteger(value.siteId, '站点'),
    workspaceType: 'STORE',
    workspaceId: positiveInteger(value.storeId, '门店'),
  }
}

export function normalizeSaveRequest(value: unknown): PhotoOwner {
  if (!isObject(value)) throw new Error('照片保存参数无效')
  const { imageType } = value
  if (!isOneOf(imageTypes, imageType)) throw new Error('照片类型无效')
  if (!isFullForm(value)) {
    return {
      ...normalizeScope(value),
      targetType: 'ORDER_ITEM',
      parentId: positiveInteger(value.orderId, '订单'),
      targetId: positiveInteger(value.orderItemId, '订单明细'),
      imageType,
    }
  }
  const scope = fullScope(value)
  const targetType = String(value.targetType).toUpperCase()
  if (!isOneOf(Object.values(targetTypeOf), targetType)) throw new Error('照片业务对象无效')
  if (targetType !== targetTypeOf[scope.workspaceType]) throw new Error('照片业务对象与工作区不匹配')
  return {
    ...scope,
    targetType,
    parentId: positiveInteger(value.parentId, '业务单据'),
    targetId: positiveInteger(value.targetId, '业务明细'),
    imageType,
  }
}

const isFullForm = ({ workspaceType, workspaceId, serverOrigin }: Record<string, unknown>) =>
  [workspaceType, workspaceId, serverOrigin].some(member => member !== undefined)

function fullScope(value: Record<string, unknown>): PhotoScope {
  const workspaceType = String(value.workspaceType).toUpperCase()
  if (workspaceType !== 'STORE' && workspaceType !== 'FACTORY') throw new Error('工作区类型无效')
  return {
    serverOrigin: normalizeServerOrigin(value.serverOrigin),
    siteId: positiveInteger(value.siteId, '站点'),
    workspaceType,
    workspaceId: positiveInteger(value.workspaceId, '工作区'),
  }
}

export function normalizePhotoId(value: unknown): string {
  const photoId = String(value).toLowerCase()
  if (!photoIdPattern.test(photoId)) throw new Error('照片任务编号无效')
  return photoId
}

export function photoBytes(content: unknown): Uint8Array {
  const bytes = byteContent(content)
  if (!bytes) throw new Error('照片内容无效')
  return bytes
}

export function requirePhoto(bytes: Uint8Array): void {
  if (bytes.length === 0 || bytes.length > maxPhotoBytes) throw new Error('照片大小必须在 8 MB 以内')
  if (bytes[0] !== 0xff || bytes[1] !== 0xd8 || bytes[2] !== 0xff) throw new Error('摄像头照片必须是 JPEG 格式')
}

export function normalizeTransition(value: unknown): CameraPhotoTaskTransition {
  if (!isObject(value)) throw new Error('照片任务状态变更无效')
  const { expectedStatus, status, resumeFrom, retryCount } = value
  if (!isOneOf(taskStatuses, expectedStatus) || !isOneOf(taskStatuses, status)) throw new Error('照片任务状态无效')
  if (resumeFrom != null && !isOneOf(resumePoints, resumeFrom)) throw new Error('照片任务恢复状态无效')
  if (retryCount != null && !isRetryCount(retryCount)) throw new Error('照片任务重试次数无效')
  return {
    expectedStatus,
    status,
    resumeFrom,
    retryCount,
    ossKey: ifGiven(value.ossKey, text => textOrNull(text, 1024)),
    attId: ifGiven(value.attId, serverIdOrNull),
    serverImageId: ifGiven(value.serverImageId, serverIdOrNull),
    serverImageUrl: ifGiven(value.serverImageUrl, text => textOrNull(text, 2048)),
    nextRetryAt: ifGiven(value.nextRetryAt, timeOrNull),
    lastErrorCode: ifGiven(value.lastErrorCode, text => textOrNull(text, 100)),
    lastErrorMessage: ifGiven(value.lastErrorMessage, text => textOrNull(text, 500)),
  }
}

const isRetryCount = (value: unknown): value is number =>
  typeof value === 'number' && Number.isSafeInteger(value) && value >= 0 && value <= 1000

/** Checks a member if it was given: an absent one leaves the task's field as it is, null clears it. */
const ifGiven = <T>(value: unknown, check: (value: unknown) => T) => (value === undefined ? undefined : check(value))
