import { expect, test } from 'vitest'
import { statusSegments } from './homeFacts'

test.each([
  ['SENT SENT PROCESSING PROCESSING COMPLETED COMPLETED', '待处理 2 33, 生产中 2 33, 已完成 2 33'],
  ['CANCELLED NEW STORE_RECEIVED', '已出厂 1 33, 其他 2 67'],
])('%s', (statuses, shares) =>
  expect(
    statusSegments(statuses.split(' ').map(status => ({ status })))
      .map(({ name, count, share }) => `${name} ${count} ${share}`)
      .join(', '),
  ).toBe(shares),
)
