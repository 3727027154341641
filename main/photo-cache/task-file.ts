import type { CameraPhotoTask } from '../../bridge/desktop-api'
import { isObject } from '../is-object'
import { normalizeTask } from './task-record'

export type Tasks = readonly CameraPhotoTask[]

interface UploadTaskFile {
  version: 2
  tasks: Tasks
}

export function formatTaskFile(tasks: Tasks): Buffer {
  const file: UploadTaskFile = { version: 2, tasks }
  return Buffer.from(JSON.stringify(file, null, 2))
}

/**
 * Reads the task file's text. What can't be used is left out, and `damaged` is true then. A bad record costs only
 * itself, an unusable file all records. The photos themselves are found again on the disk.
 */
export function parseTaskFile(text: string): { tasks: CameraPhotoTask[]; damaged: boolean; outdated: boolean } {
  const file = parseJson(text)
  const version = isObject(file) ? Number(file.version) : 0
  if (!isObject(file) || !Array.isArray(file.tasks) || (version !== 1 && version !== 2)) {
    return { tasks: [], damaged: true, outdated: false }
  }
  const tasks = new Map<string, CameraPhotoTask>()
  for (const record of file.tasks) {
    const task = usableTask(record)
    if (task && !tasks.has(task.photo_id)) tasks.set(task.photo_id, task)
  }
  return { tasks: [...tasks.values()], damaged: tasks.size < file.tasks.length, outdated: version === 1 }
}

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

function usableTask(record: unknown): CameraPhotoTask | undefined {
  try {
    return normalizeTask(record)
  } catch {
    return undefined
  }
}
