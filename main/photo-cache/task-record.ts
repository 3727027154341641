import type { CameraPhotoTask } from '../../bridge/desktop-api'
import { isObject } from '../is-object'
import { parsePhotoPath, serverKey } from './photo-path'
import { imageTypes, type PhotoOwner } from './requests'
import { resumePoints, taskStatuses } from './task-states'
import { isOneOf, normalizeServerOrigin, positiveInteger, serverIdOrNull, textOrNull, time, timeOrNull } from './values'

/** The record of a photo that was just saved. */
export function newTask(photoId: string, owner: PhotoOwner, relativePath: string, fileSize: number): CameraPhotoTask {
  const now = new Date().toISOString()
  return {
    photo_id: photoId,
    ...ownerFields(owner),
    relative_path: relativePath,
    mime_type: 'image/jpeg',
    file_size: fileSize,
    oss_key: null,
    att_id: null,
    server_image_id: null,
    server_image_url: null,
    status: 'pending',
    resume_from: null,
    retry_count: 0,
    next_retry_at: null,
    last_error_code: null,
    last_error_message: null,
    captured_at: now,
    created_at: now,
    updated_at: now,
  }
}

/** Checks one record of the task file, and fills in what older versions didn't write. */
export function normalizeTask(value: unknown): CameraPhotoTask {
  if (!isObject(value)) throw new Error('照片任务记录无效')
  const relativePath = String(value.relative_path).replaceAll('\\', '/')
  const path = parsePhotoPath(relativePath)
  if (!path || path.photoId !== String(value.photo_id).toLowerCase()) throw new Error('照片任务路径无效')

  const { status, image_type: imageType, mime_type: mimeType, resume_from: resumeFrom = null } = value
  if (!isOneOf(taskStatuses, status) || !isOneOf(imageTypes, imageType) || mimeType !== 'image/jpeg') {
    throw new Error('照片任务状态无效')
  }
  if (resumeFrom !== null && !isOneOf(resumePoints, resumeFrom)) throw new Error('照片任务恢复状态无效')

  const belongsToPath =
    positiveInteger(value.site_id, '站点') === path.siteId &&
    String(value.workspace_type ?? path.workspaceType).toUpperCase() === path.workspaceType &&
    Number(value.workspace_id ?? value.store_id ?? path.workspaceId) === path.workspaceId &&
    String(value.target_type ?? path.targetType).toUpperCase() === path.targetType &&
    Number(value.parent_id ?? value.order_id ?? path.parentId) === path.parentId &&
    Number(value.target_id ?? value.order_item_id ?? path.targetId) === path.targetId
  if (!belongsToPath) throw new Error('照片任务归属与路径不一致')
  const serverOrigin = value.server_origin ? normalizeServerOrigin(value.server_origin) : null
  if (serverOrigin && path.serverKey && path.serverKey !== serverKey(serverOrigin)) {
    throw new Error('照片任务服务器与路径不一致')
  }

  const fileSize = Number(value.file_size)
  if (!Number.isSafeInteger(fileSize) || fileSize < 0) throw new Error('照片大小无效')
  const retryCount = Number(value.retry_count)
  return {
    photo_id: path.photoId,
    ...ownerFields({ ...path, serverOrigin, imageType }),
    relative_path: relativePath,
    mime_type: mimeType,
    file_size: fileSize,
    oss_key: textOrNull(value.oss_key, 1024),
    att_id: serverIdOrNull(value.att_id),
    server_image_id: serverIdOrNull(value.server_image_id),
    server_image_url: textOrNull(value.server_image_url, 2048),
    status,
    resume_from: resumeFrom,
    retry_count: Number.isSafeInteger(retryCount) ? Math.max(0, retryCount) : 0,
    next_retry_at: timeOrNull(value.next_retry_at),
    last_error_code: textOrNull(value.last_error_code, 100),
    last_error_message: textOrNull(value.last_error_message, 500),
    captured_at: time(value.captured_at),
    created_at: time(value.created_at),
    updated_at: time(value.updated_at),
  }
}

function ownerFields(owner: PhotoOwner) {
  const { serverOrigin, siteId, workspaceType, workspaceId, targetType, parentId, targetId, imageType } = owner
  const inStore = targetType === 'ORDER_ITEM'
  return {
    server_origin: serverOrigin,
    site_id: siteId,
    workspace_type: workspaceType,
    workspace_id: workspaceId,
    target_type: targetType,
    parent_id: parentId,
    target_id: targetId,
    store_id: inStore ? workspaceId : null,
    order_id: inStore ? parentId : null,
    order_item_id: inStore ? targetId : null,
    image_type: imageType,
  }
}
