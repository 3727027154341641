import { useEventListener } from '@vueuse/core'
import { defineStore } from 'pinia'
import { computed, effectScope, shallowReactive, shallowRef, watch, type EffectScope } from 'vue'
import type { CameraPhotoScope, CameraPhotoTask } from '../../../bridge/desktop-api'
import { authorizeFactoryOrderPhotoUpload, confirmFactoryOrderPhotoUpload } from '../../api/factory'
import { authorizeOrderPhotoUpload, confirmOrderPhotoUpload } from '../../api/photos'
import { useAuthStore } from '../../core/useAuthStore'
import { useTerminalStatusStore } from '../../core/useTerminalStatusStore'
import { currentServerOrigin, isOfThisServer, sameScope, taskScope } from './photoScopes'
import {
  cameraPhotoRetryDelays,
  isDelivered,
  resumePointOf,
  runCameraPhotoUpload,
  type CameraPhotoUploadDependencies,
} from './runCameraPhotoUpload'
import { uploadCameraPhotoObject } from './uploadCameraPhotoObject'
import { workQueue } from './workQueue'

/** A browser keeps six connections to a server; the counter needs some of them. */
const photosAtATime = 3

const ofFactory = { authorize: authorizeFactoryOrderPhotoUpload, confirm: confirmFactoryOrderPhotoUpload }
const ofStore = { authorize: authorizeOrderPhotoUpload, confirm: confirmOrderPhotoUpload }
const requestsFor = ({ target_type }: CameraPhotoTask) => (target_type === 'FACTORY_ORDER_ITEM' ? ofFactory : ofStore)

/** The upload can go on. A photo that has lost its file, say, needs a person first. */
const canGoOn = (task: CameraPhotoTask) => resumePointOf(task) !== null

/** Whether the photo is sent at once: if it hasn't failed, or if the host found its upload interrupted. */
const isDue = (task: CameraPhotoTask) =>
  canGoOn(task) &&
  (task.status !== 'failed' ||
    ['APP_INTERRUPTED', 'LOCAL_FILE_MISSING_AFTER_UPLOAD'].includes(task.last_error_code ?? ''))

/** Sends the photos that wait on this computer, and tells the screens how far each is. */
export const usePhotoUploadStore = defineStore('photo-upload', () => {
  const auth = useAuthStore()
  const terminal = useTerminalStatusStore()

  /** All photos of which the host still has a record, also those that have arrived. */
  const tasks = shallowRef<readonly CameraPhotoTask[]>([])
  /** Percent by photo id. */
  const progress = shallowReactive(new Map<string, number>())

  const queue = workQueue<CameraPhotoTask | undefined>(photosAtATime)
  const timers = new Map<string, ReturnType<typeof setTimeout>>()

  /** How many photos have arrived. It changes only when none is being sent, so that screens read again just once. */
  const arrived = computed<number>(before =>
    queue.isBusy && before !== undefined ? before : tasks.value.filter(isDelivered).length,
  )

  const taskOf = (photoId: string) => tasks.value.find(task => task.photo_id === photoId)

  function keep(task: CameraPhotoTask): void {
    const at = tasks.value.findIndex(({ photo_id }) => photo_id === task.photo_id)
    tasks.value = at < 0 ? [...tasks.value, task] : tasks.value.with(at, task)
  }

  function isUsable(task: CameraPhotoTask): boolean {
    const { site_id, workspace_type, workspace_id } = task
    const workplaces = workspace_type === 'STORE' ? auth.accessibleStores : auth.accessibleFactories
    return (
      auth.isAuthenticated &&
      site_id === auth.siteId &&
      isOfThisServer(task) &&
      workplaces.some(({ id }) => id === workspace_id)
    )
  }

  function disarm(photoId: string): void {
    clearTimeout(timers.get(photoId))
    timers.delete(photoId)
  }

  /** Sends the photo when its retry is due, but not before `rest` milliseconds have passed. */
  function schedule(task: CameraPhotoTask, rest = 0): void {
    const { photo_id, status, next_retry_at } = task
    disarm(photo_id)
    const waitsForRound = status === 'failed' && !next_retry_at
    if (!canGoOn(task) || waitsForRound || !isUsable(task)) return
    const due = next_retry_at ? Date.parse(next_retry_at) - Date.now() : 0
    timers.set(
      photo_id,
      setTimeout(() => goOn(photo_id), Math.max(rest, due)),
    )
  }

  /** Sends a photo and returns its task. A new round, as after a retry by the user, counts its tries from the beginning. */
  const uploadTask = (photoId: string, isNewRound = false) => queue.run(photoId, () => send(photoId, isNewRound))

  /** Sends the photo in the background. A failure is recorded with the photo. */
  const goOn = (photoId: string, isNewRound?: boolean) => void uploadTask(photoId, isNewRound).catch(() => {})

  async function send(photoId: string, isNewRound: boolean): Promise<CameraPhotoTask | undefined> {
    const task = taskOf(photoId)
    const desktop = window.desktop
    // The photo may have waited in the queue for long. Somebody else may have signed in, or the network may be gone.
    if (!task || !desktop || !isUsable(task) || !navigator.onLine) return task
    disarm(photoId)
    const steps: CameraPhotoUploadDependencies = {
      authorize: ({ target_id, photo_id, file_size, image_type }) =>
        requestsFor(task).authorize(target_id, { photo_id, file_size, image_type }),
      read: current => desktop.readCameraPhoto(taskScope(current), photoId),
      upload: uploadCameraPhotoObject,
      confirm: ({ target_id, photo_id, file_size, captured_at, image_type }, oss_key) =>
        requestsFor(task).confirm(target_id, {
          photo_id,
          oss_key,
          image_size: file_size,
          captured_at: Math.floor(Date.parse(captured_at) / 1000),
          image_type,
          description: '',
          sort: 0,
        }),
      transition: (current, change) => desktop.transitionCameraPhotoTask(taskScope(current), photoId, change),
      cleanup: current => desktop.cleanupCameraPhoto(taskScope(current), photoId),
      onTask: keep,
      onProgress: (id, percent) => progress.set(id, percent),
    }
    try {
      return await runCameraPhotoUpload(task, steps, { isNewRound })
    } catch (error) {
      // The host may have recorded something else meanwhile, such as that the photo's file is gone.
      const listed = await desktop.listCameraPhotoTasks(taskScope(task)).catch(() => [])
      listed.filter(({ photo_id }) => photo_id === photoId).forEach(keep)
      throw error
    } finally {
      // Even if no failure could be recorded, as on a full disk, the photo is still due.
      schedule(taskOf(photoId) ?? task, cameraPhotoRetryDelays[0])
    }
  }

  /** For a photo just taken. */
  function addTask(task: CameraPhotoTask): void {
    keep(task)
    goOn(task.photo_id)
  }

  async function refreshScope(scope: CameraPhotoScope): Promise<CameraPhotoTask[]> {
    const listed = (await window.desktop?.listCameraPhotoTasks(scope)) ?? []
    tasks.value = [...tasks.value.filter(task => !sameScope(task, scope)), ...listed]
    for (const task of listed) {
      if (isDue(task)) goOn(task.photo_id, true)
      else schedule(task)
    }
    return listed
  }

  function accessibleScopes(): CameraPhotoScope[] {
    if (!auth.isAuthenticated) return []
    const scope = { serverOrigin: currentServerOrigin, siteId: auth.siteId }
    return [
      ...auth.accessibleStores.map(({ id }) => ({ ...scope, workspaceType: 'STORE' as const, workspaceId: id })),
      ...auth.accessibleFactories.map(({ id }) => ({ ...scope, workspaceType: 'FACTORY' as const, workspaceId: id })),
    ]
  }

  /** Also tries again what has failed too often during an outage. */
  async function resumeAccessibleScopes(): Promise<void> {
    await Promise.allSettled(accessibleScopes().map(refreshScope))
    for (const task of tasks.value.filter(canGoOn)) goOn(task.photo_id, true)
  }

  /** Sends all photos that wait. Resolves when none is being sent any more; without a network that is at once. */
  async function sendAll(): Promise<void> {
    await resumeAccessibleScopes()
    await queue.ended()
  }

  let running: EffectScope | undefined

  /** Sends photos for as long as somebody is signed in. */
  function start(): void {
    if (running) return void resumeAccessibleScopes()
    running = effectScope(true)
    running.run(() => {
      useEventListener(window, 'online', resumeAccessibleScopes)
      watch(() => JSON.stringify(accessibleScopes()), resumeAccessibleScopes, { immediate: true })
      watch(
        () => terminal.isConnected,
        isConnected => isConnected && resumeAccessibleScopes(),
      )
    })
  }

  function stop(): void {
    running?.stop()
    running = undefined
    for (const photoId of timers.keys()) disarm(photoId)
  }

  return {
    tasks,
    progress,
    arrived,
    start,
    stop,
    refreshScope,
    resumeAccessibleScopes,
    sendAll,
    addTask,
    uploadTask,
  }
})
