import type { CameraPhotoTask } from '../../bridge/desktop-api'
import { isObject } from '../is-object'
import { normalizeTask } from './task-record'

export type Tasks = readonly CameraPhotoTask[]

interface UploadTaskFile {
  version: 2
  tasks: Tasks
}

/** The task file's bytes, and the records that they hold. */
export interface FormattedTasks {
  content: Buffer
  tasks: Tasks
}

/**
 * Writes the records in the file's form. There may be thousands of them, and the window would stand still while all are
 * formatted. What comes before the first changed record is therefore copied from the previous file.
 */
export function formatTaskFile(tasks: Tasks, previous?: FormattedTasks): FormattedTasks {
  const firstChange = previous ? tasks.findIndex((task, index) => task !== previous.tasks[index]) : 0
  // The record before the change is written again, too: it is in the previous file even if others were only added.
  const from = firstChange - 1
  if (!previous || from < 0) return { content: toBytes(tasks), tasks }
  const start = previous.content.lastIndexOf(`{\n      "photo_id": "${tasks[from]?.photo_id}"`)
  // Somebody may have saved the file in an editor, with other line ends or another indentation.
  if (start < 0) return { content: toBytes(tasks), tasks }
  const rest = toBytes(tasks.slice(from))
  return { content: Buffer.concat([previous.content.subarray(0, start), rest.subarray(rest.indexOf('{', 1))]), tasks }
}

function toBytes(tasks: Tasks): Buffer {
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
