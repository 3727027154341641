// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { CameraPhotoTask, DesktopApi } from '../../../bridge/desktop-api'
import { request, scope } from '../../../main/photo-cache/test-photos'
import { newTask } from '../../../main/photo-cache/task-record'
import { authorizeOrderPhotoUpload } from '../../api/photos'
import { usePhotoUploadStore } from './usePhotoUploadStore'

vi.mock('../../api/photos')
vi.mock('../../core/useAuthStore', () => ({
  useAuthStore: () => ({ isAuthenticated: true, siteId: 1, accessibleStores: [{ id: 2 }], accessibleFactories: [] }),
}))

beforeEach(() => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
})
afterEach(() => void vi.useRealTimers())

function openPage(desktop: Partial<DesktopApi>) {
  window.desktop = desktop as DesktopApi
  const uploads = usePhotoUploadStore()
  onTestFinished(uploads.stop)
  return uploads
}

const waiting = newTask('7d444840-9dc0-41d1-b245-5ffdce74fad2', { ...request, serverOrigin: null }, 'any.jpg', 1000)

test.each<Partial<CameraPhotoTask>>([
  { status: 'pending' },
  { status: 'uploading' },
  { status: 'failed', resume_from: 'pending', next_retry_at: '2026-01-01T08:00:00Z' },
])('on a full disk a photo that is $status is tried again, with a rest between', async state => {
  const transitionCameraPhotoTask = vi.fn().mockRejectedValue(new Error('磁盘空间不足'))
  const listCameraPhotoTasks = async () => [{ ...waiting, ...state }]
  const uploads = openPage({ transitionCameraPhotoTask, listCameraPhotoTasks })
  await uploads.refreshScope(scope)
  await vi.advanceTimersByTimeAsync(14_000)
  const tries = transitionCameraPhotoTask.mock.calls.filter(([, , { status }]) => status !== 'failed')
  expect(tries).toHaveLength(3)
})

test('a photo whose file vanishes while it is sent is shown as the host has recorded it, and not sent again', async () => {
  let stored = waiting
  const gone: CameraPhotoTask = { ...waiting, status: 'failed', last_error_code: 'LOCAL_FILE_MISSING' }
  const transitionCameraPhotoTask = vi.fn<DesktopApi['transitionCameraPhotoTask']>(async (_, __, change) => {
    if (stored.status !== change.expectedStatus) throw new Error('照片任务状态已变化，请刷新后重试')
    return (stored = { ...stored, status: change.status })
  })
  vi.mocked(authorizeOrderPhotoUpload).mockImplementation(async () => {
    stored = gone
    throw new Error('本地照片文件不存在')
  })
  const uploads = openPage({ transitionCameraPhotoTask, listCameraPhotoTasks: async () => [stored] })
  uploads.addTask(waiting)
  await vi.advanceTimersByTimeAsync(14_000)
  expect(uploads.tasks).toEqual([gone])
  expect(transitionCameraPhotoTask).toHaveBeenCalledTimes(2)
})
