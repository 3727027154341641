import { useEventListener } from '@vueuse/core'
import { defineStore } from 'pinia'
import { effectScope, shallowReactive, shallowRef, watch, type EffectScope } from 'vue'
import type { CameraPhotoScope, CameraPhotoTask } from '../../../bridge/desktop-api'
import { authorizeFactoryOrderPhotoUpload, confirmFactoryOrderPhotoUpload } from '../../api/factory'
import { authorizeOrderPhotoUpload, confirmOrderPhotoUpload } from '../../api/photos'
import { useAuthStore } from '../../core/useAuthStore'
import { useTerminalStatusStore } from '../../core/useTerminalStatusStore'
import { currentServerOrigin, isOfThisServer, sameScope, taskScope } from './photoScopes'
import { runCameraPhotoUpload, type CameraPhotoUploadDependencies } from './runCameraPhotoUpload'
import { uploadCameraPhotoObject } from './uploadCameraPhotoObject'
import { workQueue } from './workQueue'

/** A browser keeps six connections to a server; the counter needs some of them. */
const photosAtATime = 3

const ofFactory = { authorize: authorizeFactoryOrderPhotoUpload, confirm: confirmFactoryOrderPhotoUpload }
const ofStore = { authorize: authorizeOrderPhotoUpload, confirm: confirmOrderPhotoUpload }
const requestsFor = ({ target_type }: CameraPhotoTask) => (target_type === 'FACTORY_ORDER_ITEM' ? ofFactory : ofStore)

/** Nobody has to do anything first: a step is due, or one that failed can be taken again. */
const canGoOn = ({ status, resume_from }: CameraPhotoTask) =>
  ['pending', 'uploaded', 'confirmed'].includes(status) || (status === 'failed' && resume_from !== null)

/** What the host found broken off goes on at once, whatever its next retry. */
const isDue = (task: CameraPhotoTask) =>
  canGoOn(task) &&
  (task.status !== 'failed' ||
    ['APP_INTERRUPTED', 'LOCAL_FILE_MISSING_AFTER_UPLOAD'].includes(task.last_error_code ?? ''))

/** Sends the photos that wait on this computer, and tells the screens how far each is. */
export const usePhotoUploadStore = defineStore('photo-upload', () => {
  const auth = useAuthStore()
  const terminal = useTerminalStatusStore()

  /** Can be ten thousand, nearly all of them completed: a newer list takes the place of the last. */
  const tasks = shallowRef<readonly CameraPhotoTask[]>([])
  /** Percent by photo id. */
  const progress = shallowReactive(new Map<string, number>())

  const queue = workQueue<CameraPhotoTask | undefined>(photosAtATime)
  const timers = new Map<string, ReturnType<typeof setTimeout>>()
  /** Photos whose next run forgets how often it was tried. */
  const newRounds = new Set<string>()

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

  function schedule(task: CameraPhotoTask): void {
    const { photo_id, next_retry_at } = task
    disarm(photo_id)
    if (task.status !== 'failed' || !task.resume_from || !next_retry_at || !isUsable(task)) return
    timers.set(
      photo_id,
      setTimeout(() => goOn(photo_id), Date.parse(next_retry_at) - Date.now()),
    )
  }

  /** By itself: whatever goes wrong is written down at the photo. */
  function goOn(photoId: string, isUrgent = false): void {
    queue.run(photoId, () => send(photoId), isUrgent).catch(() => {})
  }

  async function send(photoId: string): Promise<CameraPhotoTask | undefined> {
    const task = taskOf(photoId)
    const desktop = window.desktop
    // It may have waited in the queue for long: for another login, or until the network was gone.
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
    const result = await runCameraPhotoUpload(task, steps, { manual: newRounds.delete(photoId) })
    schedule(result)
    return result
  }

  /** Gives the task after its run. A person's retry goes first and begins a new round. */
  async function uploadTask(photoId: string, manual = false): Promise<CameraPhotoTask | undefined> {
    if (manual) newRounds.add(photoId)
    return queue.run(photoId, () => send(photoId), manual)
  }

  /** For a photo just taken. */
  function addTask(task: CameraPhotoTask): void {
    keep(task)
    goOn(task.photo_id, true)
  }

  async function refreshScope(scope: CameraPhotoScope): Promise<CameraPhotoTask[]> {
    const listed = (await window.desktop?.listCameraPhotoTasks(scope)) ?? []
    tasks.value = [...tasks.value.filter(task => !sameScope(task, scope)), ...listed]
    for (const task of listed) {
      if (isDue(task)) goOn(task.photo_id)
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

  /** What failed too often during an outage is tried again. */
  function beginNewRound(): void {
    for (const task of tasks.value.filter(canGoOn)) {
      newRounds.add(task.photo_id)
      goOn(task.photo_id)
    }
  }

  async function resumeAccessibleScopes(): Promise<void> {
    await Promise.all(accessibleScopes().map(refreshScope))
    beginNewRound()
  }
  const resumeQuietly = () => void resumeAccessibleScopes().catch(() => {})

  /** Sends all that waits; ends when each photo has arrived or failed. */
  async function sendAll(): Promise<void> {
    await resumeAccessibleScopes()
    await queue.ended()
  }

  let running: EffectScope | undefined

  /** For as long as somebody is signed in. */
  function start(): void {
    if (running) return resumeQuietly()
    running = effectScope(true)
    running.run(() => {
      useEventListener(window, 'online', resumeQuietly)
      watch(() => JSON.stringify(accessibleScopes()), resumeQuietly, { immediate: true })
      let wasAway = false
      watch(
        () => terminal.network.status,
        status => {
          if (status === 'online' && wasAway) beginNewRound()
          if (status !== 'checking') wasAway = status === 'offline'
        },
      )
    })
  }

  function stop(): void {
    running?.stop()
    running = undefined
    for (const photoId of timers.keys()) disarm(photoId)
  }

  return { tasks, progress, start, stop, refreshScope, resumeAccessibleScopes, sendAll, addTask, uploadTask }
})
