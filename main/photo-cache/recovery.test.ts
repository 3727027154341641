import { expect, test } from 'vitest'
import type { CameraPhotoTask } from '../../bridge/desktop-api'
import { request } from './test-photos'
import { parsePhotoPath, photoPath } from './photo-path'
import { reconcile, type PhotoFile } from './recovery'
import { newTask } from './task-record'

const photoId = '7d444840-9dc0-41d1-b245-5ffdce74fad2'
const relativePath = photoPath(photoId, request)
const task = newTask(photoId, request, relativePath, 1000)

function photo(path: string, size = 1000): PhotoFile {
  const owner = parsePhotoPath(path)
  if (!owner) throw new Error(`no photo: ${path}`)
  return { owner, relativePath: path, size }
}

// "failed/uploaded" is a failed task that resumes from "uploaded"; the last column is the failure's code.
test.each(
  `status            | file    | while running                                       | at start-up
   pending           | intact  | pending                                             | pending
   authorizing       | intact  | authorizing                                         | failed/pending APP_INTERRUPTED
   uploading         | intact  | uploading                                           | failed/pending APP_INTERRUPTED
   uploaded          | intact  | uploaded                                            | uploaded
   confirming        | intact  | confirming                                          | failed/uploaded APP_INTERRUPTED
   confirmed         | intact  | confirmed                                           | confirmed
   cleaning          | intact  | cleaning                                            | confirmed
   failed/pending    | intact  | failed/pending OLD                                  | failed/pending OLD
   uploading         | changed | failed/null LOCAL_FILE_CHANGED                      | failed/null LOCAL_FILE_CHANGED
   failed/pending    | changed | failed/null LOCAL_FILE_CHANGED                      | failed/null LOCAL_FILE_CHANGED
   uploaded          | changed | uploaded                                            | uploaded
   pending           | gone    | failed/null LOCAL_FILE_MISSING                      | failed/null LOCAL_FILE_MISSING
   uploading         | gone    | failed/null LOCAL_FILE_MISSING                      | failed/null LOCAL_FILE_MISSING
   failed/pending    | gone    | failed/null LOCAL_FILE_MISSING                      | failed/null LOCAL_FILE_MISSING
   uploaded          | gone    | failed/uploaded LOCAL_FILE_MISSING_AFTER_UPLOAD     | failed/uploaded LOCAL_FILE_MISSING_AFTER_UPLOAD
   confirming        | gone    | failed/uploaded LOCAL_FILE_MISSING_AFTER_UPLOAD     | failed/uploaded LOCAL_FILE_MISSING_AFTER_UPLOAD
   failed/uploaded   | gone    | failed/uploaded LOCAL_FILE_MISSING_AFTER_UPLOAD     | failed/uploaded LOCAL_FILE_MISSING_AFTER_UPLOAD
   cleaning          | gone    | completed                                           | completed
   failed/confirmed  | gone    | completed                                           | completed
   completed         | gone    | completed                                           | completed`
    .split('\n')
    .slice(1)
    .map(line => line.split('|').map(cell => cell.trim())),
)('%s with its file %s: %s; %s', (before, file, running, startUp) => {
  const [status, resumeFrom] = String(before).split('/')
  const old = {
    ...task,
    status,
    ...(resumeFrom && { resume_from: resumeFrom, last_error_code: 'OLD', last_error_message: 'OLD' }),
  } as CameraPhotoTask
  const photos = file === 'gone' ? [] : [photo(relativePath, file === 'intact' ? 1000 : 999)]
  for (const [atStartUp, expected] of [
    [false, running],
    [true, startUp],
  ] as const) {
    const recovered = reconcile([old], photos, atStartUp)
    expect(recovered.map(describeState)).toEqual([expected])
    // A record that is in order again isn't written a second time.
    expect(reconcile(recovered, photos, false)[0]).toBe(recovered[0])
  }
})

const describeState = ({ status, resume_from, last_error_code }: CameraPhotoTask) =>
  status === 'failed' ? `failed/${resume_from} ${last_error_code}` : status

test('the oldest finished photos are forgotten once there are more than 1,000 records', () => {
  const tasks = Array.from({ length: 1001 }, (_, index): CameraPhotoTask => {
    const id = photoId.replace(/^.{8}/, String(index).padStart(8, '0'))
    const failure: Partial<CameraPhotoTask> = index === 1 ? { status: 'failed', resume_from: 'uploaded' } : {}
    return { ...task, photo_id: id, relative_path: photoPath(id, request), status: 'completed', ...failure }
  })
  const photos = [photo(String(tasks[2]?.relative_path))]
  expect(reconcile(tasks.slice(1), photos, true)).toHaveLength(1000)
  const left = reconcile(tasks, photos, false)
  expect(left.slice(0, 3)).toEqual(
    [tasks[1], tasks[2], tasks[503]].map(kept => expect.objectContaining({ photo_id: kept?.photo_id })),
  )
  expect(left).toHaveLength(500)
})

test('a photo without a record gets one, a copy of a photo does not', () => {
  const lost = '11111111-2222-4333-8444-555555555555'
  const tasks = reconcile(
    [task],
    [photo(relativePath), photo(`9/9/9/9/${photoId}.jpg`), photo(`1/2/3/4/${lost}.jpg`), photo(`1/2/3/5/${lost}.JPG`)],
    true,
  )
  expect(tasks).toHaveLength(2)
  expect(tasks[0]).toBe(task)
  expect(tasks[1]).toMatchObject({
    photo_id: lost,
    workspace_type: 'STORE',
    order_item_id: 4,
    status: 'failed',
    resume_from: null,
    last_error_code: 'ORPHAN_LOCAL_PHOTO',
  })
})
