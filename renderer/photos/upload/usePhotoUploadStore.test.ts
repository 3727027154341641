// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { CameraPhotoTask, DesktopApi } from '../../../bridge/desktop-api'
import { request, scope } from '../../../main/photo-cache/test-photos'
import { newTask } from '../../../main/photo-cache/task-record'
import { usePhotoUploadStore } from './usePhotoUploadStore'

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

test('while the records can’t be read nobody is told that no photo waits, and they are read again', async () => {
  const listCameraPhotoTasks = vi.fn(async () => [waiting]).mockRejectedValueOnce(new Error('文件正被其他程序占用'))
  const uploads = openPage({
    transitionCameraPhotoTask: vi.fn(() => new Promise<never>(() => {})),
    listCameraPhotoTasks,
  })
  uploads.start()
  await vi.advanceTimersByTimeAsync(1000)
  expect(uploads).toMatchObject({ isUnread: true, tasks: [] })
  await vi.advanceTimersByTimeAsync(30_000)
  expect(uploads).toMatchObject({ isUnread: false, tasks: [waiting] })
})
