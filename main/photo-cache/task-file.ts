import type { CameraPhotoTask } from '../../bridge/desktop-api'
import { isObject } from '../isObject'
import { normalizeTask } from './task-record'

export type Tasks = readonly CameraPhotoTask[]

interface UploadTaskFile {
  version: 2
  tasks: Tasks
}

/** The file's bytes and the records that they hold. */
export interface FormattedTasks {
  content: Buffer
  tasks: Tasks
}

/**
 * Puts the records into the file's form. There are thousands of them, so what stands before the first change is taken
 * over from the last time: the window would stand still while all are put into words.
 */
export function formatTaskFile(tasks: Tasks, last?: FormattedTasks): FormattedTasks {
  const firstChange = last ? tasks.findIndex((task, index) => task !== last.tasks[index]) : 0
  // The last record that is still in its place: there is one to find also where others were only added.
  const from = firstChange - 1
  if (!last || from < 0) return { content: toBytes(tasks), tasks }
  const start = last.content.lastIndexOf(`{\n      "photo_id": "${tasks[from]?.photo_id}"`)
  // Whoever has looked into the file with an editor may have saved it with other line ends or indentation.
  if (start < 0) return { content: toBytes(tasks), tasks }
  const rest = toBytes(tasks.slice(from))
  return { content: Buffer.concat([last.content.subarray(0, start), rest.subarray(rest.indexOf('{', 1))]), tasks }
}

function toBytes(tasks: Tasks): Buffer {
  const file: UploadTaskFile = { version: 2, tasks }
  return Buffer.from(JSON.stringify(file, null, 2))
}

/**
 * Reads the task file's text. Whatever can't be used is left out, and `damaged` tells that something was: a bad
 * record costs only itself, an unusable file all of them. The photos themselves come back from the disk.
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
