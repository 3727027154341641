import { expect, test } from 'vitest'
import { jpeg, request, scope } from './test-photos'
import {
  maxPhotoBytes,
  normalizePhotoId,
  normalizeSaveRequest,
  normalizeScope,
  normalizeTransition,
  photoBytes,
  requirePhoto,
} from './requests'

test('both forms of a request become one', () => {
  expect(
    normalizeSaveRequest({
      ...request,
      serverOrigin: ' HTTPS://Laundry.example/adminapi/?debug#top ',
      workspaceType: 'store',
      targetId: '400',
    }),
  ).toEqual(request)
  expect(normalizeSaveRequest({ siteId: 1, storeId: 2, orderId: 30, orderItemId: 400, imageType: 'DEFECT' })).toEqual({
    ...request,
    serverOrigin: null,
  })
})

const move = { expectedStatus: 'pending', status: 'failed' }
test.each<[string, () => unknown]>([
  ['照片任务范围无效', () => normalizeScope(null)],
  ['服务器地址无效', () => normalizeScope({ workspaceType: 'STORE', siteId: 1, workspaceId: 2 })],
  ['服务器地址无效', () => normalizeScope({ ...scope, serverOrigin: 'file:///etc' })],
  ['工作区类型无效', () => normalizeScope({ ...scope, workspaceType: 'OFFICE' })],
  ['门店无效', () => normalizeScope({ siteId: 1, storeId: '../2' })],
  ['照片类型无效', () => normalizeSaveRequest({ ...request, imageType: 'defect' })],
  ['照片业务对象与工作区不匹配', () => normalizeSaveRequest({ ...request, targetType: 'FACTORY_ORDER_ITEM' })],
  ['业务明细无效', () => normalizeSaveRequest({ ...request, targetId: 2 ** 53 })],
  ['照片任务编号无效', () => normalizePhotoId('../../secret')],
  ['照片内容无效', () => photoBytes('text')],
  ['照片大小必须在 8 MB 以内', () => requirePhoto(jpeg(0))],
  ['照片大小必须在 8 MB 以内', () => requirePhoto(jpeg(maxPhotoBytes + 1))],
  ['摄像头照片必须是 JPEG 格式', () => requirePhoto(new Uint8Array([0x89, 0x50, 0x4e, 0x47]))],
  ['照片任务状态无效', () => normalizeTransition({ ...move, status: 'gone' })],
  ['照片任务恢复状态无效', () => normalizeTransition({ ...move, resumeFrom: 'uploading' })],
  ['照片任务重试次数无效', () => normalizeTransition({ ...move, retryCount: 1001 })],
  ['照片任务时间无效', () => normalizeTransition({ ...move, nextRetryAt: 'soon' })],
  ['照片任务文本无效', () => normalizeTransition({ ...move, lastErrorMessage: 'x'.repeat(501) })],
  ['照片任务服务端记录无效', () => normalizeTransition({ ...move, attId: 0 })],
])('%s', (message, check) => expect(check).toThrow(message))

test('the largest photo passes, and of a view only its own bytes', () => {
  expect(() => requirePhoto(jpeg(maxPhotoBytes))).not.toThrow()
  expect(photoBytes(new DataView(jpeg(10).buffer, 1, 4))).toEqual(new Uint8Array([0xd8, 0xff, 0, 0]))
})
