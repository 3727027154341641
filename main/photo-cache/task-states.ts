import type { CameraPhotoTask, CameraPhotoTaskStatus, CameraPhotoTaskTransition } from '../../bridge/desktop-api'

export const resumePoints = ['pending', 'uploaded', 'confirmed'] as const

/** Which status may follow which when the page asks. The cache's own cleanup and recovery don't follow this table. */
const allowedTransitions: Record<CameraPhotoTaskStatus, readonly CameraPhotoTaskStatus[]> = {
  pending: ['authorizing', 'failed'],
  authorizing: ['uploading', 'pending', 'failed'],
  uploading: ['uploaded', 'pending', 'failed'],
  uploaded: ['confirming', 'failed'],
  confirming: ['confirmed', 'uploaded', 'failed'],
  confirmed: ['cleaning', 'failed'],
  cleaning: ['completed', 'confirmed'],
  completed: [],
  failed: resumePoints,
}

export const taskStatuses = Object.keys(allowedTransitions) as CameraPhotoTaskStatus[]

/** Moves a task on, unless it was moved since the page last read it. */
export function applyTransition(task: CameraPhotoTask, request: CameraPhotoTaskTransition): CameraPhotoTask {
  const { status, resumeFrom, lastErrorCode, lastErrorMessage } = request
  if (task.status !== request.expectedStatus) throw new Error('照片任务状态已变化，请刷新后重试')
  if (!allowedTransitions[task.status].includes(status)) {
    throw new Error(`照片任务不能从 ${task.status} 变更为 ${status}`)
  }
  if (task.status === 'failed' && task.resume_from && task.resume_from !== status) {
    throw new Error(`照片任务必须从 ${task.resume_from} 阶段恢复`)
  }
  if (status === 'failed' && resumeFrom === undefined) throw new Error('失败任务必须指定恢复阶段')
  if (status === 'failed' && !(lastErrorCode && lastErrorMessage)) throw new Error('失败任务必须记录错误原因')

  const failure =
    status === 'failed'
      ? {
          resume_from: resumeFrom ?? null,
          next_retry_at: orKept(request.nextRetryAt, task.next_retry_at),
          last_error_code: lastErrorCode ?? null,
          last_error_message: lastErrorMessage ?? null,
        }
      : noFailure
  const moved = {
    ...task,
    ...failure,
    oss_key: orKept(request.ossKey, task.oss_key),
    att_id: orKept(request.attId, task.att_id),
    server_image_id: orKept(request.serverImageId, task.server_image_id),
    server_image_url: orKept(request.serverImageUrl, task.server_image_url),
    retry_count: request.retryCount ?? task.retry_count,
    status,
    updated_at: new Date().toISOString(),
  }
  requireServerResults(moved)
  return moved
}

export const noFailure = { resume_from: null, next_retry_at: null, last_error_code: null, last_error_message: null }

const orKept = <T>(given: T | undefined, kept: T) => (given === undefined ? kept : given)

/** Without these values a photo couldn't be found again on the server, so every status after the upload needs them. */
function requireServerResults({ status, oss_key, att_id, server_image_id, server_image_url }: CameraPhotoTask): void {
  const registered = ['confirmed', 'cleaning', 'completed'].includes(status)
  const stored = registered || status === 'uploaded' || status === 'confirming'
  if (stored && !oss_key) throw new Error('照片任务缺少 OSS Object Key')
  if (registered && !(att_id && server_image_id && server_image_url)) throw new Error('照片任务缺少服务端确认结果')
}
