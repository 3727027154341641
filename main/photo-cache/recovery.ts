import type { CameraPhotoTask, PhotoResumePoint } from '../../bridge/desktop-api'
import type { PhotoPathOwner } from './photo-path'
import { newTask } from './task-record'
import { noFailure } from './task-states'

export interface PhotoFile {
  owner: PhotoPathOwner
  relativePath: string
  size: number
}

const mostRecords = 1000

type State = Partial<CameraPhotoTask>

const failed = (code: string, message: string, resumeFrom: PhotoResumePoint | null): State => ({
  status: 'failed',
  resume_from: resumeFrom,
  last_error_code: code,
  last_error_message: message,
})

// Failures without a point to resume from wait for a person. What was interrupted the page resumes by itself, and so a
// photo that was found again counts as interrupted.
const fileChanged = failed('LOCAL_FILE_CHANGED', '本地照片大小已变化，请人工核对后处理', null)
const fileMissing = failed('LOCAL_FILE_MISSING', '本地照片文件不存在，请人工核对', null)
const orphan = failed('ORPHAN_LOCAL_PHOTO', '检测到没有任务记录的本地照片，需要人工确认后处理', null)
const fileFound = failed('APP_INTERRUPTED', '本地照片文件已找回，请重新尝试', 'pending')
const uploadInterrupted = failed('APP_INTERRUPTED', '软件在照片上传前退出，请重新尝试', 'pending')
const confirmationInterrupted = failed('APP_INTERRUPTED', '软件在照片确认期间退出，请重新确认', 'uploaded')
const fileMissingAfterUpload = failed(
  'LOCAL_FILE_MISSING_AFTER_UPLOAD',
  '本地文件不存在，但可以继续向后端确认已上传对象',
  'uploaded',
)

/**
 * Brings the records in line with the photos on disk, and makes a record for every photo without one. Records that are
 * in order stay the same objects. At start-up nobody works on any photo yet, so what is marked as under way was
 * interrupted. Once there are too many records, the oldest finished ones are dropped until half are left: each step of a
 * photo writes the records of all.
 */
export function reconcile(
  tasks: readonly CameraPhotoTask[],
  photos: PhotoFile[],
  atStartUp: boolean,
): CameraPhotoTask[] {
  const sizes = new Map(photos.map(photo => [photo.relativePath, photo.size]))
  const recovered = tasks.map(task => recoverTask(task, sizes.get(task.relative_path), atStartUp))
  const known = new Set(tasks.map(task => task.photo_id))
  for (const photo of photos) {
    // A copy of a photo file carries the original's id: one photo, one record.
    if (known.has(photo.owner.photoId)) continue
    known.add(photo.owner.photoId)
    recovered.push(taskFromPhoto(photo))
  }
  let surplus = recovered.length > mostRecords ? recovered.length - mostRecords / 2 : 0
  return recovered.filter(task => {
    const goes = surplus > 0 && task.status === 'completed' && !sizes.has(task.relative_path)
    if (goes) surplus--
    return !goes
  })
}

function recoverTask(task: CameraPhotoTask, size: number | undefined, atStartUp: boolean): CameraPhotoTask {
  const state = size === undefined ? stateWithoutFile(task) : stateWithFile(task, size, atStartUp)
  if (!state || (state.status === task.status && state.last_error_code === task.last_error_code)) return task
  return { ...task, ...state, updated_at: new Date().toISOString() }
}

function stateWithFile(task: CameraPhotoTask, size: number, atStartUp: boolean): State | undefined {
  const waits = ['pending', 'authorizing', 'uploading', 'failed'].includes(task.status)
  if (waits && size !== task.file_size) return fileChanged
  if (task.last_error_code === fileMissing.last_error_code) return fileFound
  if (!atStartUp) return undefined
  if (task.status === 'authorizing' || task.status === 'uploading') return uploadInterrupted
  if (task.status === 'confirming') return confirmationInterrupted
  if (task.status === 'cleaning') return { status: 'confirmed' }
  return undefined
}

function stateWithoutFile(task: CameraPhotoTask): State | undefined {
  switch (task.status === 'failed' ? task.resume_from : task.status) {
    case 'completed':
      return undefined
    case 'confirmed':
    case 'cleaning':
      return { status: 'completed', ...noFailure }
    case 'uploaded':
    case 'confirming':
      return fileMissingAfterUpload
    default:
      return fileMissing
  }
}

function taskFromPhoto({ owner, relativePath, size }: PhotoFile): CameraPhotoTask {
  const task = newTask(owner.photoId, { ...owner, serverOrigin: null, imageType: 'RECEIVE' }, relativePath, size)
  return { ...task, ...orphan }
}
