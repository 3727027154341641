import type { CameraPhotoTask, CameraPhotoTaskStatus } from '../../../bridge/desktop-api'
import type { GarmentImage } from '../../api/photos'
import { dateTime } from '../../common/values/time'
import { resolveImageUrl } from '../../core/resolveImageUrl'
import type { PhotoCard } from '../workbench/photoCard'

const hasArrived = (status: CameraPhotoTaskStatus) => ['confirmed', 'cleaning', 'completed'].includes(status)
export const isOnItsWay = ({ status }: CameraPhotoTask) => status !== 'failed' && !hasArrived(status)

function statusOf({ status, last_error_message }: CameraPhotoTask): Pick<PhotoCard, 'statusLabel' | 'tone'> {
  if (status === 'failed') return { statusLabel: last_error_message || '上传失败', tone: 'danger' }
  return { statusLabel: hasArrived(status) ? '已上传' : '正在上传', tone: 'working' }
}

/** Photos that are on their way stand above those that the back-end has. */
export function inboundPhotoCards(
  images: readonly GarmentImage[],
  tasks: readonly CameraPhotoTask[],
  previews: ReadonlyMap<string, string>,
): PhotoCard[] {
  const known = new Set(images.map(({ photo_id }) => photo_id))
  return [
    ...tasks
      .filter(({ photo_id }) => !known.has(photo_id))
      .map(task => ({
        key: task.photo_id,
        imageUrl: previews.get(task.photo_id) ?? resolveImageUrl(task.server_image_url),
        timeLabel: dateTime(Date.parse(task.captured_at) / 1000),
        typeLabel: '入厂留证',
        ...statusOf(task),
        task,
      })),
    ...images.map(({ id, photo_id, image_url, image_type, captured_at }) => ({
      key: photo_id || `server-${id}`,
      imageUrl: resolveImageUrl(image_url),
      timeLabel: captured_at ? dateTime(captured_at) : '',
      typeLabel: '入厂留证',
      statusLabel: image_type === 'DEFECT' ? '瑕疵留证' : '衣物留证',
      tone: 'plain' as const,
    })),
  ]
}
