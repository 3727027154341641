import { expect, test } from 'vitest'
import type { CameraPhotoTask } from '../../../bridge/desktop-api'
import type { GarmentImage } from '../../api/photos'
import { inboundPhotoCards } from './inboundPhotoCards'

test('a photo is shown once: with the state of its upload, or as evidence when the back-end has it', () => {
  const task = (photo_id: string, status: string, last_error_message = '') =>
    ({ photo_id, status, last_error_message, captured_at: '2026-03-01T08:00:00Z' }) as CameraPhotoTask
  const image = { id: 7, image_url: 'a.jpg', create_time: 1 }
  const images = [
    { ...image, image_type: 'DEFECT', photo_id: 'd' },
    { ...image, image_type: 'RECEIVE' },
  ] as GarmentImage[]
  const tasks = [
    task('a', 'uploaded'),
    task('b', 'failed', 'OSS 上传超时'),
    task('c', 'completed'),
    task('d', 'confirmed'),
  ]
  const cards = inboundPhotoCards(images, tasks, new Map())
  expect(cards.map(({ key, statusLabel }) => `${key} ${statusLabel}`)).toEqual([
    'a 正在上传',
    'b OSS 上传超时',
    'c 已上传',
    'd 瑕疵留证',
    'server-7 衣物留证',
  ])
})
