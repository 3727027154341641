import { expect, test } from 'vitest'
import type { MarketingActivityDetail } from '../../api/marketing'
import { activityQrUrl, formatActivitySchedule } from './activityCard'

const first = new Date(2026, 9, 1).getTime() / 1000
test.each([
  [{ start_time: null, end_time: null }, ''],
  [{ start_time: null, end_time: first }, '不限 至 2026/10/1'],
  [{ start_time: first, end_time: first + 86_400 }, '2026/10/1 至 2026/10/2'],
])('%o lasts "%s"', (times, schedule) => {
  expect(formatActivitySchedule(times)).toBe(schedule)
})

test('an activity has a page in the stores that sell it', () => {
  const scopes = [{ scope_scene: 'SALE', resource_type: 'STORE', resource_ids: ['21'] }]
  const activity = { id: 5, sale_store_scope_type: 'SPECIFIED_STORES', scopes } as MarketingActivityDetail
  const url = (currentStoreId: number, changes = {}) =>
    activityQrUrl({ ...activity, ...changes }, { siteId: 102, currentStoreId }, 'https://m.example.com')
  const page = 'https://m.example.com/wap/102/addon/laundry/pages/customer/activity-detail?id=5&store_id='
  expect([url(21), url(22), url(22, { sale_store_scope_type: 'ALL_STORES' }), url(0)]).toEqual([
    `${page}21`,
    '',
    `${page}22`,
    '',
  ])
  expect(url(21, { scopes: null })).toBe('')
})
