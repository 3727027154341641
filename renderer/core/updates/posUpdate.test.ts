// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { installPostponed, type DesktopApi, type UpdateProgress } from '../../../bridge/desktop-api'
import { formatBytes } from './formatBytes'

const checkPosUpdate = vi.hoisted(() => vi.fn())
vi.mock('./checkPosUpdate', () => ({ checkPosUpdate }))

let report: (progress: UpdateProgress) => void
const desktop = {
  getUpdateContext: vi.fn(async () => ({ appVersion: '0.1.2' })),
  downloadUpdate: vi.fn(),
  installDownloadedUpdate: vi.fn(),
  onUpdateProgress: (listener: typeof report) => {
    report = listener
    return () => {}
  },
}

const release = { version: '0.2.0', version_code: 200, release_level: 'NORMAL', file_size: 2048 }
const found = (more = {}, force_update = false) => ({
  has_update: true,
  force_update,
  release: { ...release, ...more },
})
const nothing = { has_update: false, force_update: false, release }

/** The updater lives as long as the page, so each test opens a new one. */
async function openPage() {
  vi.resetModules()
  const updater = await import('./posUpdate')
  return { ...updater, state: updater.posUpdate.state }
}

beforeEach(() => {
  localStorage.clear()
  vi.clearAllMocks()
  window.desktop = desktop as unknown as DesktopApi
})

test('outside the desktop window there is nothing to update', async () => {
  delete window.desktop
  const { initializePosUpdater, state } = await openPage()
  await initializePosUpdater()
  expect(state.phase).toBe('idle')
  expect(checkPosUpdate).not.toHaveBeenCalled()
})

test('a dismissed release is shown again only if it is asked for, forced, important or newer', async () => {
  checkPosUpdate.mockResolvedValue(found())
  const first = await openPage()
  await first.initializePosUpdater()
  expect(first.state.dialogVisible).toBe(true)
  first.setDontRemind(true)
  first.setPosUpdateDialogVisible(false)
  expect(localStorage.length).toBe(0)
  first.postponePosUpdate()

  const next = await openPage()
  const startWith = async (answer: unknown) => {
    next.state.dialogVisible = false
    checkPosUpdate.mockResolvedValue(answer)
    await next.initializePosUpdater()
    return next.state.dialogVisible
  }
  expect(await startWith(found())).toBe(false)
  expect(await startWith(found({ release_level: 'IMPORTANT' }))).toBe(true)
  expect(await startWith(found({ version_code: 201 }))).toBe(true)
  expect(await startWith(found({}, true))).toBe(true)
  next.setPosUpdateDialogVisible(false)
  expect(next.state.dialogVisible).toBe(true)

  checkPosUpdate.mockResolvedValue(nothing)
  expect(await next.checkForPosUpdate(true)).toBe(false)
  expect(next.state).toMatchObject({ phase: 'current', dialogVisible: false })
  checkPosUpdate.mockResolvedValue(found())
  expect(await Promise.all([next.checkForPosUpdate(true), next.checkForPosUpdate(false)])).toEqual([true, true])
  expect(next.state.dialogVisible).toBe(true)
  expect(checkPosUpdate).toHaveBeenCalledTimes(7)
})

test('downloads, installs, and installs again after waiting for photos', async () => {
  checkPosUpdate.mockResolvedValue(found())
  const updater = await openPage()
  const { state } = updater
  await updater.checkForPosUpdate(true)

  desktop.downloadUpdate.mockRejectedValueOnce(new Error('更新安装包 SHA512 校验失败'))
  await expect(updater.downloadPosUpdate()).rejects.toThrow()
  expect(state).toMatchObject({ phase: 'error', error: '更新安装包 SHA512 校验失败', dialogVisible: true })

  desktop.downloadUpdate.mockImplementationOnce(async () => {
    report({ transferred: 1024, total: 2048, percent: 50, bytesPerSecond: 10 })
    expect(state).toMatchObject({ phase: 'downloading', error: '', progress: { percent: 50 } })
    await expect(updater.checkForPosUpdate(true)).rejects.toThrow('正在更新')
    updater.postponePosUpdate()
  })
  await updater.downloadPosUpdate()
  expect(state).toMatchObject({ phase: 'ready', dialogVisible: true, progress: { percent: 100 } })

  desktop.installDownloadedUpdate.mockRejectedValueOnce(new Error(installPostponed))
  await expect(updater.installPosUpdate()).rejects.toThrow(installPostponed)
  expect(state).toMatchObject({ phase: 'ready', error: installPostponed })
  await updater.installPosUpdate()
  expect(state).toMatchObject({ phase: 'installing', error: '' })
})

test.each([
  [0, '0 B'],
  [Number.NaN, '0 B'],
  [1023, '1023 B'],
  [1024, '1.0 KB'],
  [1_048_575, '1024.0 KB'],
  [1_048_576, '1.0 MB'],
  [1024 ** 3, '1.0 GB'],
  [3 * 1024 ** 4, '3072.0 GB'],
])('%d bytes read %s', (bytes, text) => {
  expect(formatBytes(bytes)).toBe(text)
})
