import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import type { CameraPhotoTask } from '../../../bridge/desktop-api'
import { CameraCacheStore } from '../../../main/photo-cache/camera-cache-store'
import { jpeg, request, scope } from '../../../main/photo-cache/test-photos'
import { runCameraPhotoUpload, type CameraPhotoUploadDependencies } from './runCameraPhotoUpload'

const now = Date.parse('2026-03-01T08:00:00Z')

/** A photo in the host's real cache, and a back-end that takes it. */
async function savedPhoto() {
  const folder = await mkdtemp(join(tmpdir(), 'photos-'))
  onTestFinished(() => rm(folder, { recursive: true }))
  const cache = new CameraCacheStore(folder)
  const task = await cache.save(request, jpeg())
  const seen: string[] = []
  const steps = {
    authorize: async ({ photo_id, image_type }) => ({
      ...{ photo_id, image_type, oss_key: 'photo/1.jpg', method: 'PUT', upload_url: 'https://oss.example.com/1' },
      headers: {},
    }),
    read: ({ photo_id }) => cache.read(scope, photo_id),
    upload: vi.fn(async (_authorization, _bytes, onProgress) => onProgress(60)),
    confirm: async (_task, image_url) => ({ id: 8, att_id: 7, image_url, image_type: 'DEFECT', create_time: 1 }),
    transition: (current, change) => cache.transition(scope, current.photo_id, change),
    cleanup: ({ photo_id }) => cache.cleanup(scope, photo_id),
    onTask: ({ status }) => seen.push(status),
    onProgress: (_, percent) => seen.push(`${percent} %`),
    now: () => now,
  } satisfies CameraPhotoUploadDependencies
  return { task, steps, seen }
}

test('a photo goes through all steps, and is then deleted from this computer', async () => {
  const { task, steps, seen } = await savedPhoto()
  const done = await runCameraPhotoUpload(task, steps)
  expect(done).toMatchObject({ status: 'completed', server_image_id: 8, server_image_url: 'photo/1.jpg' })
  expect(seen.join(' ')).toBe('authorizing uploading 60 % uploaded confirming confirmed completed 100 %')
})

const refuse = (text: string) => () => Promise.reject(new Error(text))

test.each<[string, Partial<CameraPhotoUploadDependencies>, Partial<CameraPhotoTask>]>([
  [
    'no authorisation, with an endless reason',
    { authorize: refuse('长'.repeat(900)) },
    { last_error_code: 'AUTHORIZE_FAILED', last_error_message: '长'.repeat(500), resume_from: 'pending' },
  ],
  [
    'an authorisation for another photo',
    { authorize: async () => ({ photo_id: 'x' }) as never },
    { last_error_code: 'AUTHORIZE_FAILED', last_error_message: '上传授权与本地照片任务不一致', resume_from: 'pending' },
  ],
  [
    'half a file',
    { read: async () => jpeg(500) },
    { last_error_code: 'OSS_UPLOAD_FAILED', last_error_message: '本地照片大小与任务记录不一致' },
  ],
  [
    'no whole record of the confirmed photo',
    { confirm: async () => ({ id: 8 }) as never },
    {
      last_error_code: 'CONFIRM_FAILED',
      last_error_message: '后端确认成功但未返回完整照片记录',
      resume_from: 'uploaded',
    },
  ],
  [
    'a file that is held',
    { cleanup: refuse('') },
    { last_error_code: 'LOCAL_CLEANUP_FAILED', resume_from: 'confirmed' },
  ],
])('%s: the photo waits, and later goes on from there', async (_, broken, expected) => {
  const { task, steps } = await savedPhoto()
  const failed = await runCameraPhotoUpload(task, { ...steps, ...broken })
  const next_retry_at = new Date(now + 5000).toISOString()
  expect(failed).toMatchObject({ status: 'failed', retry_count: 1, next_retry_at, ...expected })
  expect(await runCameraPhotoUpload(failed, steps)).toMatchObject({ status: 'completed' })
  expect(steps.upload).toHaveBeenCalledTimes(1)
})

test('a run whose failure could not even be recorded is continued where it stopped', async () => {
  const { task, steps } = await savedPhoto()
  const copies = [task]
  let room = 4
  const onFullDisk: CameraPhotoUploadDependencies = {
    ...steps,
    transition: (current, change) => (room-- > 0 ? steps.transition(current, change) : refuse('磁盘空间不足')()),
    onTask: newer => copies.push(newer),
  }
  await expect(runCameraPhotoUpload(task, onFullDisk)).rejects.toThrow('磁盘空间不足')
  expect(copies.at(-1)).toMatchObject({ status: 'confirming' })
  expect(await runCameraPhotoUpload(copies.at(-1)!, steps)).toMatchObject({ status: 'completed' })
  expect(steps.upload).toHaveBeenCalledTimes(1)
})

test('a photo is tried again after 5, 15 and 30 seconds, and then waits for a new round', async () => {
  const { task, steps } = await savedPhoto()
  const away = { ...steps, upload: refuse('OSS 上传网络连接失败') }
  const waits: (number | null)[] = []
  let current = task
  for (const isNewRound of [false, false, false, false, true]) {
    current = await runCameraPhotoUpload(current, away, { isNewRound })
    waits.push(current.next_retry_at ? (Date.parse(current.next_retry_at) - now) / 1000 : null)
  }
  expect(waits).toEqual([5, 15, 30, null, 5])
})
