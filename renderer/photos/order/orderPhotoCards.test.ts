import { expect, test } from 'vitest'
import type { CameraPhotoTask } from '../../../bridge/desktop-api'
import type { GarmentImage } from '../../api/photos'
import { photoCards, taskStats } from './orderPhotoCards'

const at = (time: string) => new Date(`${time}:00`).getTime() / 1000
const image = (id: number, time: string, facts: Partial<GarmentImage> = {}): GarmentImage => ({
  ...{ id, att_id: id, image_url: `upload/${id}.jpg`, image_type: 'RECEIVE', create_time: at(time) },
  ...facts,
})
const task = (photo_id: string, time: string, facts: Partial<CameraPhotoTask> = {}) =>
  ({
    ...{ photo_id, status: 'pending', captured_at: new Date(`${time}:00`).toISOString(), image_type: 'RECEIVE' },
    ...{ last_error_message: null, server_image_url: null },
    ...facts,
  }) as CameraPhotoTask

test('photos stand in the order in which they were taken, also across the year, and each once', () => {
  const images = [
    image(1, '2026-12-31 23:59'),
    image(2, '2027-01-02 08:00', { photo_id: 'b', captured_at: at('2027-01-01 08:30') }),
    image(3, '2027-01-01 08:00', { image_type: 'DEFECT' }),
  ]
  const tasks = [
    task('a', '2027-01-01 08:31', { status: 'failed', last_error_message: 'OSS 上传超时' }),
    task('b', '2027-01-01 08:30', { status: 'confirmed' }),
    task('c', '2027-01-01 08:31', { status: 'uploading' }),
  ]
  const cards = photoCards(images, tasks, new Map([['a', 'blob:a']]))
  expect(
    cards.map(card => `${card.timeLabel} ${card.typeLabel} ${card.statusLabel} ${card.imageUrl.slice(-6)}`),
  ).toEqual([
    '01-01 08:31 收衣照 OSS 上传超时 blob:a',
    '01-01 08:31 收衣照 上传中 ',
    '01-01 08:30 收衣照 已上传 /2.jpg',
    '01-01 08:00 瑕疵照 已上传 /3.jpg',
    '12-31 23:59 收衣照 已上传 /1.jpg',
  ])
  expect(taskStats(images, [...tasks, task('d', '2027-01-01 08:31', { status: 'completed' })])).toEqual({
    uploaded: 4,
    active: 2,
    failed: 1,
  })
})
