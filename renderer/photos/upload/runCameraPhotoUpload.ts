import type {
  CameraPhotoTask,
  CameraPhotoTaskStatus,
  CameraPhotoTaskTransition,
  PhotoResumePoint,
} from '../../../bridge/desktop-api'
import type { GarmentImage, PhotoUploadAuthorization } from '../../api/photos'

/** The steps of an upload. The host's `transition` and `cleanup` record how far the photo has come. */
export interface CameraPhotoUploadDependencies {
  authorize: (task: CameraPhotoTask) => Promise<PhotoUploadAuthorization>
  read: (task: CameraPhotoTask) => Promise<Uint8Array>
  upload: (
    authorization: PhotoUploadAuthorization,
    bytes: Uint8Array,
    onProgress: (percent: number) => void,
  ) => Promise<void>
  confirm: (task: CameraPhotoTask, ossKey: string) => Promise<GarmentImage>
  transition: (task: CameraPhotoTask, change: CameraPhotoTaskTransition) => Promise<CameraPhotoTask>
  cleanup: (task: CameraPhotoTask) => Promise<CameraPhotoTask>
  /** Called with every newer copy of the task. */
  onTask?: (task: CameraPhotoTask) => void
  onProgress?: (photoId: string, percent: number) => void
  now?: () => number
}

/** The wait before each automatic retry, in milliseconds. After the last one the photo waits for a new round. */
export const cameraPhotoRetryDelays = [5000, 15_000, 30_000]
const longestMessage = 500

type Underway = Exclude<CameraPhotoTaskStatus, 'failed' | 'completed'>

/** For each step: where a photo goes on after that step has failed, and the failure's code. */
const failures: Record<Underway, [resumePoint: PhotoResumePoint, code: string]> = {
  pending: ['pending', 'UPLOAD_FAILED'],
  authorizing: ['pending', 'AUTHORIZE_FAILED'],
  uploading: ['pending', 'OSS_UPLOAD_FAILED'],
  uploaded: ['uploaded', 'CONFIRM_FAILED'],
  confirming: ['uploaded', 'CONFIRM_FAILED'],
  confirmed: ['confirmed', 'LOCAL_CLEANUP_FAILED'],
  cleaning: ['confirmed', 'LOCAL_CLEANUP_FAILED'],
}

/**
 * Where the photo goes on after a failure, or after a run that stopped without recording one. Null if nothing can be
 * done, or nothing is left to do.
 */
export function resumePointOf({ status, resume_from }: CameraPhotoTask): PhotoResumePoint | null {
  if (status === 'completed') return null
  return status === 'failed' ? resume_from : failures[status][0]
}

/**
 * The back-end has the photo, though its file may still be on this computer. While a run is about to delete the file,
 * the photo doesn't count yet.
 */
export const isDelivered = ({ status, resume_from }: CameraPhotoTask) =>
  status === 'completed' || resume_from === 'confirmed'

/** The host refuses longer texts, and the failure wouldn't be recorded at all. */
const errorMessage = (error: unknown) =>
  (error instanceof Error && error.message.slice(0, longestMessage)) || '照片上传失败'

/**
 * Takes a photo from where it is to its end: authorised, stored, confirmed by the back-end, deleted here. Every step is
 * recorded before and after, so that the next run can go on from there, whatever has stopped this one. Returns the
 * failed task if a step fails, and throws only if the host can't record that. A new round counts its tries from the
 * beginning.
 */
export async function runCameraPhotoUpload(
  task: CameraPhotoTask,
  steps: CameraPhotoUploadDependencies,
  { isNewRound = false } = {},
): Promise<CameraPhotoTask> {
  const resumePoint = resumePointOf(task)
  if (!resumePoint) return task
  let current = task

  function take(newer: CameraPhotoTask): void {
    current = newer
    steps.onTask?.(newer)
  }
  const move = async (status: CameraPhotoTaskStatus, facts?: Partial<CameraPhotoTaskTransition>) =>
    take(await steps.transition(current, { expectedStatus: current.status, status, ...facts }))

  async function send(): Promise<void> {
    await move('authorizing')
    const authorization = await steps.authorize(current)
    if (authorization.photo_id !== task.photo_id || authorization.image_type !== task.image_type) {
      throw new Error('上传授权与本地照片任务不一致')
    }
    await move('uploading', { ossKey: authorization.oss_key })
    const bytes = await steps.read(current)
    if (bytes.length !== task.file_size) throw new Error('本地照片大小与任务记录不一致')
    await steps.upload(authorization, bytes, percent => steps.onProgress?.(task.photo_id, percent))
    await move('uploaded')
  }

  async function confirm(): Promise<void> {
    await move('confirming')
    const image = await steps.confirm(current, current.oss_key ?? '')
    if (!image?.id || !image.att_id || !image.image_url) throw new Error('后端确认成功但未返回完整照片记录')
    await move('confirmed', { attId: image.att_id, serverImageId: image.id, serverImageUrl: image.image_url })
  }

  async function fail(error: unknown): Promise<void> {
    const { status } = current
    if (status === 'failed' || status === 'completed') return
    const [resumeFrom, lastErrorCode] = failures[status]
    const delay = cameraPhotoRetryDelays[current.retry_count]
    const now = steps.now?.() ?? Date.now()
    await move('failed', {
      resumeFrom,
      lastErrorCode,
      lastErrorMessage: errorMessage(error),
      nextRetryAt: delay === undefined ? null : new Date(now + delay).toISOString(),
      retryCount: current.retry_count + (delay === undefined ? 0 : 1),
    })
  }

  try {
    if (task.status !== resumePoint) await move(resumePoint, isNewRound ? { retryCount: 0 } : {})
    if (current.status === 'pending') await send()
    if (current.status === 'uploaded') await confirm()
    if (current.status === 'confirmed') take(await steps.cleanup(current))
    steps.onProgress?.(task.photo_id, 100)
  } catch (error) {
    await fail(error)
  }
  return current
}
