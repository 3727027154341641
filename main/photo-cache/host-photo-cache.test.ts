import { mkdtemp, realpath, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { jpeg, request, scope, uploadSteps } from './test-photos'
import { listCameraPhotoTasks, openCameraCache, saveCameraPhoto, transitionCameraPhotoTask } from './host-photo-cache'

const shell = vi.hoisted(() => ({ userData: '', openPath: vi.fn(async () => '') }))
vi.mock('electron', () => ({ app: { getPath: () => shell.userData }, shell }))

beforeAll(async () => {
  // The default folder on Windows holds real photos.
  vi.stubEnv('LOCALAPPDATA', '')
  shell.userData = await realpath(await mkdtemp(join(tmpdir(), 'photo-cache-')))
})
afterAll(() => rm(shell.userData, { recursive: true }))

test('opening the folder doesn’t disturb an upload, and tells why the folder could not be opened', async () => {
  const { photo_id: photoId } = await saveCameraPhoto(request, jpeg().buffer)
  await transitionCameraPhotoTask(scope, photoId, uploadSteps[0])
  await openCameraCache()
  expect(shell.openPath).toHaveBeenCalledWith(join(shell.userData, 'camera-cache'))
  expect(await listCameraPhotoTasks(scope)).toMatchObject([{ status: 'authorizing' }])

  shell.openPath.mockResolvedValue('no file manager')
  await expect(openCameraCache()).rejects.toThrow('无法打开照片缓存目录：no file manager')
})
