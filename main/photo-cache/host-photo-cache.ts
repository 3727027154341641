import type { CameraCacheInfo } from '../../bridge/desktop-api'
import { app, shell } from 'electron'
import { join } from 'node:path'
import { CameraCacheStore } from './camera-cache-store'

let cameraStore: CameraCacheStore | undefined
const store = () => (cameraStore ??= new CameraCacheStore(cacheRoot()))

function cacheRoot(): string {
  const localFolder = process.platform === 'win32' && process.env.LOCALAPPDATA?.trim()
  return localFolder ? join(localFolder, '澄岚净舍', 'camera-cache') : join(app.getPath('userData'), 'camera-cache')
}

export const initializeCameraCache = () => store().initialize()
export const countPendingCameraPhotos = async () => (await store().pending()).length

export async function getCameraCacheInfo(): Promise<CameraCacheInfo> {
  const [folder, pending] = [await store().info(), await store().pending()]
  const pendingBytes = pending.reduce((sum, { file_size }) => sum + file_size, 0)
  return { ...folder, pendingPhotos: pending.length, pendingBytes }
}

export async function openCameraCache(): Promise<void> {
  await store().refresh()
  const failure = await shell.openPath(await store().ensureRoot())
  if (failure) throw new Error(`无法打开照片缓存目录：${failure}`)
}

export const saveCameraPhoto = (request: unknown, content: unknown) => store().save(request, content)
export const readCameraPhoto = (scope: unknown, photoId: unknown) => store().read(scope, photoId)
export const listCameraPhotoTasks = (scope: unknown) => store().list(scope)
export const cleanupCameraPhoto = (scope: unknown, photoId: unknown) => store().cleanup(scope, photoId)
export const transitionCameraPhotoTask = (scope: unknown, photoId: unknown, transition: unknown) =>
  store().transition(scope, photoId, transition)
