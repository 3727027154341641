// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { createMarketingActivity, getMarketingActivities, getMarketingActivityOptions } from '../../api/marketing'
import { ApiError } from '../../core/client'
import { useActivityEditor } from './useActivityEditor'

vi.mock('element-plus', () => ({ ElMessage: { success: () => {}, error: () => {} } }))
vi.mock('../../core/useAuthStore', () => ({ useAuthStore: () => ({}) }))
vi.mock('../../core/usePermissionStore', () => ({ usePermissionStore: () => ({ hasPermission: () => true }) }))
vi.mock('../../api/marketing')

test.each([
  { why: 'isn’t created again while nobody can tell whether it exists', look: new ApiError('网络连接失败'), tries: 1 },
  { why: 'can be saved without the right to the list', look: new ApiError('无权限', 403, { code: 403 }), tries: 2 },
])('a draft $why', async ({ look, tries }) => {
  vi.resetAllMocks()
  vi.mocked(getMarketingActivityOptions).mockResolvedValue({} as never)
  vi.mocked(getMarketingActivities).mockRejectedValue(look)
  vi.mocked(createMarketingActivity).mockRejectedValueOnce(new ApiError('网络连接失败'))
  const editor = useActivityEditor({ saved: () => {}, unsure: () => {} })
  await editor.openCustomCreate()
  const { draft } = editor.opened!
  expect(await editor.saveActivity(draft)).toBe(false)
  expect(await editor.saveActivity(draft)).toBe(tries === 2)
  expect(createMarketingActivity).toHaveBeenCalledTimes(tries)
})
