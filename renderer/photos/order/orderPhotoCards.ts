import type { CameraPhotoTask, CameraPhotoTaskStatus, PhotoImageType } from '../../../bridge/desktop-api'
import type { GarmentImage } from '../../api/photos'
import { stamp } from '../../common/values/time'
import { resolveImageUrl } from '../../core/resolveImageUrl'
import type { PhotoCard } from '../workbench/photoCard'

const typeLabels: Record<PhotoImageType, string> = {
  RECEIVE: '收衣照',
  DEFECT: '瑕疵照',
  BEFORE: '洗前照',
  AFTER: '洗后照',
  ABNORMAL: '异常照',
  OTHER: '其他照片',
}
const imageTypeLabel = (type: PhotoImageType) => typeLabels[type] ?? '衣物照片'

const states: Record<CameraPhotoTaskStatus, [label: string, tone: PhotoCard['tone']]> = {
  pending: ['本地已保存 / 待上传', 'warning'],
  authorizing: ['正在获取上传授权', 'working'],
  uploading: ['上传中', 'working'],
  uploaded: ['后端确认中', 'working'],
  confirming: ['后端确认中', 'working'],
  confirmed: ['已确认 / 正在清理', 'working'],
  cleaning: ['已确认 / 正在清理', 'working'],
  completed: ['已上传', 'success'],
  failed: ['上传失败', 'danger'],
}

/** Without the year: 03-07 09:05 */
const formatPhotoTime = (seconds: number) => (seconds ? stamp(seconds).slice(5) : '—')

export const takenAt = ({ captured_at, create_time }: GarmentImage) => captured_at || create_time || 0
export const taskTakenAt = ({ captured_at }: CameraPhotoTask) => Math.floor(Date.parse(captured_at) / 1000) || 0

/** The newest first, by when a photo was taken: uploads overtake each other. */
export const newestFirst = (images: readonly GarmentImage[]) =>
  images.toSorted((a, b) => takenAt(b) - takenAt(a) || b.id - a.id)

/**
 * A garment's photos, the newest first: those that the back-end has, and those on their way. Within the same minute
 * those of the back-end come first, and the others stand in the order in which they were taken.
 */
export function photoCards(
  images: readonly GarmentImage[],
  tasks: readonly CameraPhotoTask[],
  previews: ReadonlyMap<string, string>,
): PhotoCard[] {
  const cards = [
    ...newestFirst(images).map(image => ({
      at: takenAt(image),
      key: image.photo_id || `server-${image.id}`,
      imageUrl: resolveImageUrl(image.image_url),
      typeLabel: imageTypeLabel(image.image_type),
      statusLabel: '已上传',
      tone: 'success' as const,
    })),
    ...notAmong(images, tasks).map(task => {
      const [label, tone] = states[task.status]
      return {
        at: taskTakenAt(task),
        key: task.photo_id,
        imageUrl: previews.get(task.photo_id) ?? resolveImageUrl(task.server_image_url),
        typeLabel: imageTypeLabel(task.image_type),
        statusLabel: (task.status === 'failed' && task.last_error_message) || label,
        tone,
        task,
      }
    }),
  ]
  const minute = ({ at }: { at: number }) => Math.floor(at / 60)
  return cards
    .sort((a, b) => minute(b) - minute(a))
    .map(({ at, ...card }) => ({ ...card, timeLabel: formatPhotoTime(at) }))
}

export function notAmong(images: readonly GarmentImage[], tasks: readonly CameraPhotoTask[]): CameraPhotoTask[] {
  const known = new Set(images.map(({ photo_id }) => photo_id))
  return tasks.filter(({ photo_id }) => !known.has(photo_id))
}

export function taskStats(images: readonly GarmentImage[], tasks: readonly CameraPhotoTask[]) {
  const count = (...statuses: CameraPhotoTaskStatus[]) => tasks.filter(({ status }) => statuses.includes(status)).length
  const failed = count('failed')
  return {
    uploaded: images.length + notAmong(images, tasks).filter(({ status }) => status === 'completed').length,
    active: tasks.length - failed - count('completed'),
    failed,
  }
}
