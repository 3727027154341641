import { renameSync } from 'node:fs'
import { cp, mkdir, mkdtemp, readdir, readFile, rename, rm, symlink, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CameraCacheStore, taskWriteReserveBytes } from './camera-cache-store'
import { jpeg, request, scope, uploadSteps } from './test-photos'

vi.mock('node:fs/promises', { spy: true })

let folder: string
let root: string
let store: CameraCacheStore
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'photo-cache-'))
  root = join(folder, 'cache')
  store = new CameraCacheStore(root)
})
afterEach(() => rm(folder, { recursive: true }))

const statuses = async () => (await store.list(scope)).map(task => task.last_error_code ?? task.status)
const filesIn = async (path: string) => (await readdir(path, { recursive: true })).sort()
const damagedCopies = async () => (await readdir(root)).filter(name => name.startsWith('upload-tasks.corrupt-'))
const editTaskFile = async (edit: (text: string) => string) =>
  writeFile(store.taskPath, edit(await readFile(store.taskPath, 'utf8')))

async function saveConfirmedPhoto() {
  const { photo_id: photoId } = await store.save(request, jpeg())
  for (const step of uploadSteps) await store.transition(scope, photoId, step)
  return photoId
}

test('a photo is kept until the server has it, and its record for longer', async () => {
  const { photo_id: photoId } = await store.save(request, jpeg(5000))
  expect(await store.read(scope, photoId)).toEqual(Buffer.from(jpeg(5000)))
  await expect(store.cleanup(scope, photoId)).rejects.toThrow('只有后端已确认的照片才能清理本地文件')
  expect(await store.pending()).toHaveLength(1)

  for (const step of uploadSteps) await store.transition(scope, photoId, step)
  expect(await store.cleanup(scope, photoId)).toMatchObject({ status: 'completed', server_image_id: 8 })
  expect(await store.cleanup(scope, photoId)).toMatchObject({ status: 'completed' })
  expect(await store.pending()).toEqual([])
  expect(await statuses()).toEqual(['completed'])
  await expect(store.read(scope, photoId)).rejects.toThrow('本地照片已经清理')
  // The order's folders are gone too.
  expect((await filesIn(root)).filter(path => /order_item[/\\]/.test(path))).toEqual([])
})

test('a photo taken out of the folder is no longer asked about, and goes on when it is put back', async () => {
  const { relative_path } = await store.save(request, jpeg())
  const [inside, outside] = [join(root, relative_path), join(folder, 'kept.jpg')]
  await rename(inside, outside)
  expect(await store.pending()).toEqual([])
  await rename(outside, inside)
  expect(await store.pending()).toMatchObject([{ status: 'failed', resume_from: 'pending' }])
})

test('of two requests from the same state only the first one counts', async () => {
  const { photo_id: photoId } = await store.save(request, jpeg())
  const results = await Promise.allSettled([1, 2].map(() => store.transition(scope, photoId, uploadSteps[0])))
  expect(results).toMatchObject([
    { status: 'fulfilled' },
    { status: 'rejected', reason: { message: '照片任务状态已变化，请刷新后重试' } },
  ])
  await expect(store.transition({ ...scope, workspaceId: 3 }, photoId, uploadSteps[1])).rejects.toThrow(
    '照片任务不存在或不属于当前工作区',
  )
})

test('a photo whose file is held by another program waits for the next cleanup', async () => {
  const photoId = await saveConfirmedPhoto()
  vi.mocked(rm).mockRejectedValueOnce(new Error('EBUSY'))
  await expect(store.cleanup(scope, photoId)).rejects.toThrow('照片已上传，本机文件暂时无法删除')
  expect(await statuses()).toEqual(['confirmed'])
  expect(await store.cleanup(scope, photoId)).toMatchObject({ status: 'completed' })
})

test('a photo needs room for itself and for its record', async () => {
  const space = (availableBytes: number) =>
    vi.spyOn(store, 'info').mockResolvedValue({ directory: root, writable: true, availableBytes })
  space(5000 + taskWriteReserveBytes - 1)
  await expect(store.save(request, jpeg(5000))).rejects.toThrow('本地磁盘空间不足，无法保存照片')
  expect(await statuses()).toEqual([])
  space(5000 + taskWriteReserveBytes)
  vi.mocked(rename).mockImplementationOnce(async (from, to) => renameSync(from, to))
  vi.mocked(rename).mockRejectedValueOnce(new Error('ENOSPC'))
  await expect(store.save(request, jpeg(5000))).rejects.toThrow('ENOSPC')
  expect(await statuses()).toEqual([])
  await store.save(request, jpeg(5000))
  expect(await statuses()).toEqual(['pending'])
})

test('a damaged record and a copied photo change nothing for the other photos', async () => {
  const [spoilt, good] = [await store.save(request, jpeg()), await store.save(request, jpeg())]
  await editTaskFile(text => text.replace('"pending"', '"pendin"'))
  const copy = join(root, '1/2/3/4', `${good.photo_id}.jpg`)
  await mkdir(dirname(copy), { recursive: true })
  await cp(join(root, good.relative_path), copy)
  await writeFile(join(dirname(copy), `${good.photo_id} (2).jpg`), jpeg())

  const tasks = await new CameraCacheStore(root).list(scope)
  expect(tasks).toEqual([good, expect.objectContaining({ photo_id: spoilt.photo_id, status: 'failed' })])
  expect(await statuses()).toEqual(['pending', 'ORPHAN_LOCAL_PHOTO'])
  const copies = await damagedCopies()
  expect(copies).toHaveLength(1)
  expect(await readFile(join(root, String(copies[0])), 'utf8')).toContain('"pendin"')
})

test('an unusable task file is put aside, and its photos get new records', async () => {
  await store.save(request, jpeg())
  await editTaskFile(text => text.slice(0, -10))
  expect(await statuses()).toEqual(['ORPHAN_LOCAL_PHOTO'])
  expect(await damagedCopies()).toHaveLength(1)
})

test('a photo that can’t be read is not taken for missing', async () => {
  await store.save(request, jpeg())
  const before = await filesIn(root)
  vi.mocked(readFile).mockRejectedValueOnce(Object.assign(new Error('EIO'), { code: 'EIO' }))
  await expect(store.save(request, jpeg())).rejects.toThrow('EIO')
  vi.mocked(readdir).mockRejectedValueOnce(Object.assign(new Error('EACCES'), { code: 'EACCES' }))
  await expect(store.list(scope)).rejects.toThrow('EACCES')
  expect(await filesIn(root)).toEqual(before)
  expect(await statuses()).toEqual(['pending'])
})

test('a photo without a server belongs to the first server that lists its store', async () => {
  const { imageType, siteId, workspaceId: storeId } = request
  await store.save({ siteId, storeId, orderId: 30, orderItemId: 400, imageType }, jpeg())
  const { relative_path: path } = await store.save(request, jpeg())
  await rm(store.taskPath)

  const elsewhere = { ...scope, serverOrigin: 'https://other.example' }
  expect((await store.list({ siteId, storeId })).map(task => task.server_origin)).toEqual([null, null])
  const origins = new Map((await store.list(elsewhere)).map(task => [task.relative_path, task.server_origin]))
  expect(origins.size).toBe(2)
  expect(origins.get(path)).toBe(null)
  expect(await store.list(scope)).toMatchObject([{ relative_path: path, server_origin: scope.serverOrigin }])
})

test('links lead neither out of the cache nor into it', async () => {
  const outside = join(folder, 'outside')
  await mkdir(join(outside, '2/3/4'), { recursive: true })
  await writeFile(join(outside, '2/3/4/7d444840-9dc0-41d1-b245-5ffdce74fad2.jpg'), jpeg())
  await mkdir(root)
  // A junction is the kind of link that Windows lets every user make.
  await symlink(outside, join(root, '1'), 'junction')
  const legacy = { siteId: 1, storeId: 2, orderId: 3, orderItemId: 4, imageType: 'RECEIVE' }
  await expect(store.save(legacy, jpeg())).rejects.toThrow('照片缓存路径越界')
  expect(await store.list({ siteId: 1, storeId: 2 })).toEqual([])
  expect(await filesIn(join(outside, '2/3/4'))).toHaveLength(1)

  await symlink(root, join(folder, 'link'), 'junction')
  await expect(new CameraCacheStore(join(folder, 'link')).initialize()).rejects.toThrow('照片缓存目录不能是符号链接')
})
