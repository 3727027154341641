// The program that the test kills: it saves photos and moves them through their upload, several at a time, and reports
// every promise that the cache has given. Its argument is the cache's folder.
import { writeSync } from 'node:fs'
import type { CameraPhotoTask } from '../../bridge/desktop-api'
import { CameraCacheStore } from './camera-cache-store'
import { request, scope, sealedJpeg, uploadSteps } from './test-photos'

const store = new CameraCacheStore(String(process.argv[2]))
const report = ({ photo_id: photoId, status }: CameraPhotoTask) =>
  writeSync(1, `${JSON.stringify({ photoId, status })}\n`)

async function takePhoto(): Promise<CameraPhotoTask> {
  const task = await store.save({ ...request, targetId: 1 + Math.floor(Math.random() * 3) }, sealedJpeg())
  report(task)
  return task
}

async function upload(task: CameraPhotoTask): Promise<void> {
  if (task.status === 'failed' && task.resume_from) {
    task = await store.transition(scope, task.photo_id, { expectedStatus: 'failed', status: task.resume_from })
  }
  for (const step of uploadSteps) {
    if (step.expectedStatus !== task.status) continue
    task = await store.transition(scope, task.photo_id, step)
    report(task)
  }
  if (task.status === 'confirmed') report(await store.cleanup(scope, task.photo_id))
}

writeSync(1, '\n')
await store.initialize()
const waiting = await store.list(scope)
async function work(): Promise<never> {
  for (;;) await upload(waiting.pop() ?? (await takePhoto()))
}
await Promise.all([work(), work(), work()])
