import { randomUUID } from 'node:crypto'
import { lstat, mkdir, readdir, realpath, rmdir, statfs, writeFile } from 'node:fs/promises'
import { basename, dirname, join, resolve, sep } from 'node:path'
import type { CameraCacheInfo, CameraPhotoTask, CameraPhotoTaskStatus } from '../../bridge/desktop-api'
import { isUnfinished } from '../../bridge/photo-tasks'
import { readWhenFree, removeWhenFree, writeFileAtomically } from '../atomic-file'
import { serialQueue } from '../serial-queue'
import { unlessMissing } from '../unless-missing'
import { parsePhotoPath, photoPath } from './photo-path'
import { reconcile, type PhotoFile } from './recovery'
import {
  normalizePhotoId,
  normalizeSaveRequest,
  normalizeScope,
  normalizeTransition,
  photoBytes,
  requirePhoto,
  type PhotoScope,
} from './requests'
import { parseTaskFile, formatTaskFile, type Tasks } from './task-file'
import { newTask } from './task-record'
import { claimTask, taskMatchesScope } from './task-scope'
import { applyTransition } from './task-states'

const taskFileName = 'upload-tasks.json'
export const taskWriteReserveBytes = 1024 * 1024
const deepestPhotoFolder = 8

/**
 * The photos that wait for their upload, and what became of each. Only the disk counts: every operation reads it again,
 * and they run one after the other. A photo is written before its record, and deleted only once its record says that
 * the server has it. Whenever the computer stops, the next start therefore finds every photo.
 */
export class CameraCacheStore {
  readonly rootPath: string
  private readonly enqueue = serialQueue()
  /** The task file as it was last read or written. As long as it hasn't changed, its records needn't be checked again. */
  private known?: { content: Buffer; tasks: Tasks }

  constructor(rootPath: string) {
    this.rootPath = resolve(rootPath)
  }

  get taskPath(): string {
    return join(this.rootPath, taskFileName)
  }

  async ensureRoot(): Promise<string> {
    await mkdir(this.rootPath, { recursive: true })
    if ((await lstat(this.rootPath)).isSymbolicLink()) throw new Error('照片缓存目录不能是符号链接')
    return realpath(this.rootPath)
  }

  private async safePhotoPath(relativePath: string, createFolder = false): Promise<string> {
    if (!parsePhotoPath(relativePath)) throw new Error('本地照片路径无效')
    const root = await this.ensureRoot()
    const folder = join(root, dirname(relativePath))
    if (createFolder) await mkdir(folder, { recursive: true })
    const realFolder = await realpath(folder)
    if (!realFolder.startsWith(root + sep)) throw new Error('照片缓存路径越界')
    return join(realFolder, basename(relativePath))
  }

  private atomicWrite(path: string, content: string | Uint8Array): Promise<void> {
    return writeFileAtomically(path, content, `${path}.${randomUUID()}.tmp`)
  }

  private backupCorruptStore(content: Uint8Array): Promise<void> {
    return this.atomicWrite(join(this.rootPath, `upload-tasks.corrupt-${Date.now()}.json`), content)
  }

  private async readStore(): Promise<Tasks> {
    const content = await readWhenFree(this.taskPath).catch(unlessMissing)
    if (content === undefined) {
      await this.writeStore([])
      return []
    }
    if (this.known?.content.equals(content)) return this.known.tasks
    const { tasks, damaged, outdated } = parseTaskFile(content.toString())
    if (damaged) await this.backupCorruptStore(content)
    if (damaged || outdated) await this.writeStore(tasks)
    else this.known = { content, tasks }
    return tasks
  }

  private async writeStore(tasks: Tasks): Promise<void> {
    const content = formatTaskFile(tasks)
    await this.atomicWrite(this.taskPath, content)
    this.known = { content, tasks }
  }

  private async scanPhotos(): Promise<PhotoFile[]> {
    const root = await this.ensureRoot()
    const scan = async (folder: string, depth: number): Promise<PhotoFile[]> => {
      const entries = (await readdir(join(root, folder), { withFileTypes: true }).catch(unlessMissing)) ?? []
      const found = entries.map(async entry => {
        const relativePath = folder ? `${folder}/${entry.name}` : entry.name
        if (entry.isDirectory()) return depth < deepestPhotoFolder ? scan(relativePath, depth + 1) : []
        const owner = entry.isFile() ? parsePhotoPath(relativePath) : undefined
        const file = owner && (await lstat(join(root, relativePath)).catch(unlessMissing))
        return file ? [{ owner, relativePath, size: file.size }] : []
      })
      return (await Promise.all(found)).flat()
    }
    return scan('', 0)
  }

  /**
   * Reads the records and brings them in line with the photos on disk. Every operation on photos begins with this, except
   * for a change of status.
   */
  private async recoverStore(recoverInterrupted = false): Promise<Tasks> {
    await this.ensureRoot()
    const tasks = await this.readStore()
    return this.writeChanges(tasks, reconcile(tasks, await this.scanPhotos(), recoverInterrupted))
  }

  private async writeChanges(before: Tasks, after: Tasks): Promise<Tasks> {
    const changed = before.length !== after.length || after.some((task, index) => task !== before[index])
    if (changed) await this.writeStore(after)
    return after
  }

  private async writeTask(tasks: Tasks, task: CameraPhotoTask): Promise<CameraPhotoTask> {
    await this.writeStore(tasks.map(other => (other.photo_id === task.photo_id ? task : other)))
    return task
  }

  /** Called before the page is opened, or opened again after a crash, when no upload can be under way. */
  async initialize(): Promise<void> {
    await this.enqueue(() => this.recoverStore(true))
  }

  /** Brings the records in line with the folder, also while photos are being uploaded. */
  async refresh(): Promise<void> {
    await this.enqueue(() => this.recoverStore())
  }

  async info(): Promise<Omit<CameraCacheInfo, 'pendingPhotos' | 'pendingBytes'>> {
    const directory = await this.ensureRoot()
    const probe = join(directory, `.write-test-${randomUUID()}`)
    await writeFile(probe, '', { flag: 'wx', mode: 0o600 })
    await removeWhenFree(probe)
    const { bavail, bsize } = await statfs(directory)
    return { directory, writable: true, availableBytes: bavail * bsize }
  }

  async save(request: unknown, content: unknown): Promise<CameraPhotoTask> {
    const bytes = photoBytes(content)
    const owner = normalizeSaveRequest(request)
    requirePhoto(bytes)
    return this.enqueue(async () => {
      const { availableBytes } = await this.info()
      // There must also be room for the photo's record: the task file is written anew beside the old one.
      const needed = bytes.length + taskWriteReserveBytes
      if (availableBytes < needed) throw new Error('本地磁盘空间不足，无法保存照片')
      const tasks = await this.recoverStore()
      const photoId = randomUUID()
      const relativePath = photoPath(photoId, owner)
      const path = await this.safePhotoPath(relativePath, true)
      await this.atomicWrite(path, bytes)
      const task = newTask(photoId, owner, relativePath, bytes.length)
      try {
        await this.writeStore([...tasks, task])
      } catch (error) {
        // The user is told that the photo wasn't saved and takes another one, so this one must not stay.
        await removePhoto(path).catch(() => {})
        throw error
      }
      return task
    })
  }

  async list(scope: unknown): Promise<CameraPhotoTask[]> {
    const wanted = normalizeScope(scope)
    return this.enqueue(async () => {
      const tasks = await this.recoverStore()
      const claimed = tasks.map(task => (taskMatchesScope(task, wanted) ? claimTask(task, wanted) : task))
      await this.writeChanges(tasks, claimed)
      return claimed.filter(task => taskMatchesScope(task, wanted))
    })
  }

  async pending(): Promise<CameraPhotoTask[]> {
    return this.enqueue(async () => (await this.recoverStore()).filter(isUnfinished))
  }

  async read(scope: unknown, photoId: unknown): Promise<Uint8Array> {
    const owner = normalizeScope(scope)
    const id = normalizePhotoId(photoId)
    return this.enqueue(async () => {
      const task = findTask(await this.recoverStore(), owner, id)
      if (task.status === 'completed') throw new Error('本地照片已经清理')
      return readWhenFree(await this.safePhotoPath(task.relative_path))
    })
  }

  async cleanup(scope: unknown, photoId: unknown): Promise<CameraPhotoTask> {
    const owner = normalizeScope(scope)
    const id = normalizePhotoId(photoId)
    return this.enqueue(async () => {
      const tasks = await this.recoverStore()
      const task = findTask(tasks, owner, id)
      if (task.status === 'completed') return task
      if (task.status !== 'confirmed') throw new Error('只有后端已确认的照片才能清理本地文件')
      const path = await this.safePhotoPath(task.relative_path)
      const move = (status: CameraPhotoTaskStatus) =>
        this.writeTask(tasks, { ...task, status, updated_at: new Date().toISOString() })
      await move('cleaning')
      try {
        await removePhoto(path)
        return await move('completed')
      } catch (error) {
        if (!(await lstat(path).catch(unlessMissing))) return move('completed')
        await move('confirmed')
        throw new Error('照片已上传，本机文件暂时无法删除，稍后会自动清理', { cause: error })
      }
    })
  }

  async transition(scope: unknown, photoId: unknown, request: unknown): Promise<CameraPhotoTask> {
    const owner = normalizeScope(scope)
    const id = normalizePhotoId(photoId)
    const transition = normalizeTransition(request)
    return this.enqueue(async () => {
      await this.ensureRoot()
      const tasks = await this.readStore()
      return this.writeTask(tasks, applyTransition(findTask(tasks, owner, id), transition))
    })
  }
}

function findTask(tasks: Tasks, scope: PhotoScope, photoId: string): CameraPhotoTask {
  const task = tasks.find(task => task.photo_id === photoId && taskMatchesScope(task, scope))
  if (!task) throw new Error('照片任务不存在或不属于当前工作区')
  return task
}

/** Deletes a photo, and the folders of its garment and order if they are empty then. */
async function removePhoto(path: string): Promise<void> {
  await removeWhenFree(path)
  await rmdir(dirname(path)).catch(() => {})
  await rmdir(dirname(dirname(path))).catch(() => {})
}
