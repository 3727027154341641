import { expect, test } from 'vitest'
import { request } from './test-photos'
import { photoPath } from './photo-path'
import { formatTaskFile, parseTaskFile } from './task-file'
import { newTask } from './task-record'

const photoId = '7d444840-9dc0-41d1-b245-5ffdce74fad2'
const task = newTask(photoId, request, photoPath(photoId, request), 1000)
const parse = (file: unknown) => parseTaskFile(JSON.stringify(file))

test('a record of the first version is completed from its path', () => {
  const old = {
    photo_id: photoId.toUpperCase(),
    site_id: 1,
    store_id: 2,
    order_id: 3,
    order_item_id: 4,
    image_type: 'BEFORE',
    relative_path: `1\\2\\3\\4\\${photoId}.jpg`,
    mime_type: 'image/jpeg',
    file_size: 1000,
    status: 'pending',
    captured_at: '2024-05-01T08:00:00Z',
    created_at: '2024-05-01T08:00:00Z',
    updated_at: '2024-05-01T08:00:00Z',
  }
  const { tasks, ...file } = parse({ version: 1, tasks: [old] })
  expect(file).toEqual({ damaged: false, outdated: true })
  expect(tasks).toEqual([
    {
      ...newTask(photoId, { ...request, serverOrigin: null, parentId: 3, targetId: 4, imageType: 'BEFORE' }, '', 1000),
      relative_path: `1/2/3/4/${photoId}.jpg`,
      captured_at: old.captured_at,
      created_at: old.created_at,
      updated_at: old.updated_at,
    },
  ])
})

test('records of the present version come back as they were written, field for field', () => {
  const { tasks } = parseTaskFile(formatTaskFile([task]).toString())
  expect(JSON.stringify(tasks)).toBe(JSON.stringify([task]))
})

const other = '11111111-2222-4333-8444-555555555555'
test.each([
  ['no record', null],
  ['another photo in the path', { ...task, photo_id: other }],
  ['a path out of the cache', { ...task, relative_path: `../../${photoId}.jpg` }],
  ['an unknown status', { ...task, status: 'lost' }],
  ['another owner than the path', { ...task, workspace_id: 9 }],
  ['another server than the path', { ...task, server_origin: 'https://other.example' }],
  ['no time', { ...task, captured_at: 'yesterday' }],
  ['a photo that has a record already', { ...task, status: 'completed' }],
])('a record with %s costs only itself', (_, bad) => {
  const good = newTask(other, request, photoPath(other, request), 1000)
  expect(parse({ version: 2, tasks: [task, bad, good] })).toEqual({
    tasks: [task, good],
    damaged: true,
    outdated: false,
  })
})

test.each(['', '{"version":2,"tasks":[', '[]', '{"version":3,"tasks":[]}', '{"version":2,"tasks":{}}'])(
  'an unusable file counts as damaged as a whole: %s',
  text => expect(parseTaskFile(text)).toEqual({ tasks: [], damaged: true, outdated: false }),
)
