import { expect, test } from 'vitest'
import type { CameraPhotoTask, CameraPhotoTaskTransition } from '../../bridge/desktop-api'
import { request, uploadSteps } from './test-photos'
import { newTask } from './task-record'
import { applyTransition } from './task-states'

const fresh = newTask('7d444840-9dc0-41d1-b245-5ffdce74fad2', request, 'any.jpg', 1000)
const stored = { oss_key: 'photos/1.jpg' }
const registered = { ...stored, att_id: 7, server_image_id: 8, server_image_url: 'image/1.jpg' }
const reason = { lastErrorCode: 'CONFIRM_FAILED', lastErrorMessage: '网络连接失败' }

test('an upload runs step by step to the confirmed photo', () => {
  const uploaded = uploadSteps.reduce(applyTransition, fresh)
  expect(uploaded).toMatchObject({ status: 'confirmed', ...registered })
})

test.each<{ task: Partial<CameraPhotoTask>; change: Partial<CameraPhotoTaskTransition>; becomes: object | string }>([
  { task: { status: 'uploading' }, change: { status: 'pending' }, becomes: { status: 'pending' } },
  { task: { status: 'pending' }, change: { status: 'uploaded' }, becomes: '照片任务不能从 pending 变更为 uploaded' },
  { task: { status: 'completed' }, change: { status: 'failed' }, becomes: '照片任务不能从 completed 变更为 failed' },
  {
    task: { status: 'authorizing' },
    change: { expectedStatus: 'pending', status: 'authorizing' },
    becomes: '照片任务状态已变化，请刷新后重试',
  },
  { task: { status: 'uploading' }, change: { status: 'uploaded' }, becomes: '照片任务缺少 OSS Object Key' },
  {
    task: { status: 'confirming', ...stored },
    change: { status: 'confirmed', serverImageId: 8, serverImageUrl: 'image/1.jpg' },
    becomes: '照片任务缺少服务端确认结果',
  },
  { task: { status: 'uploading' }, change: { status: 'failed', ...reason }, becomes: '失败任务必须指定恢复阶段' },
  {
    task: { status: 'uploading' },
    change: { status: 'failed', resumeFrom: null, lastErrorCode: 'X' },
    becomes: '失败任务必须记录错误原因',
  },
  {
    task: { status: 'confirming', ...stored },
    change: { status: 'failed', resumeFrom: 'uploaded', retryCount: 1, nextRetryAt: '2025-01-01T00:00:05Z', ...reason },
    becomes: {
      status: 'failed',
      resume_from: 'uploaded',
      retry_count: 1,
      next_retry_at: '2025-01-01T00:00:05Z',
      last_error_code: 'CONFIRM_FAILED',
      ...stored,
    },
  },
  {
    task: { status: 'failed', resume_from: 'uploaded', ...stored },
    change: { status: 'pending' },
    becomes: '照片任务必须从 uploaded 阶段恢复',
  },
  {
    task: {
      status: 'failed',
      resume_from: 'uploaded',
      retry_count: 2,
      last_error_code: 'X',
      last_error_message: 'X',
      next_retry_at: '2025-01-01T00:00:05Z',
      ...stored,
    },
    change: { status: 'uploaded' },
    becomes: {
      status: 'uploaded',
      resume_from: null,
      retry_count: 2,
      last_error_code: null,
      last_error_message: null,
      next_retry_at: null,
    },
  },
  { task: { status: 'failed' }, change: { status: 'pending' }, becomes: { status: 'pending' } },
])('$task.status asked to become $change.status: $becomes', ({ task, change, becomes }) => {
  const before = { ...fresh, ...task }
  const move = () => applyTransition(before, { expectedStatus: before.status, status: 'failed', ...change })
  if (typeof becomes === 'string') expect(move).toThrow(becomes)
  else expect(move()).toMatchObject(becomes)
})
