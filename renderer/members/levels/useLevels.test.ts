// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import {
  addLaundryMemberLevel,
  editLaundryMemberLevel,
  getLaundryMemberLevels,
  type MemberLevel,
} from '../../api/members'
import { ApiError } from '../../core/client'
import { useLevels } from './useLevels'

vi.mock('element-plus')
vi.mock('../../api/members')

const typed = { level_name: '金卡会员', growth: 2000, discount_percent: 88, remark: '' }
const gold = { ...typed, level_id: 3, discount_percent: '88.00', level_benefits: { free: 1 } } as unknown as MemberLevel
const stored = vi.mocked(getLaundryMemberLevels)
beforeEach(() => void vi.resetAllMocks())

async function open() {
  const levels = effectScope().run(useLevels)!
  await vi.waitFor(() => expect(levels.list.answered).toBeDefined())
  return levels
}

test('an edited level keeps the discount and the benefits that others gave it meanwhile', async () => {
  stored.mockResolvedValue([gold])
  const levels = await open()
  stored.mockResolvedValue([{ ...gold, discount_percent: 85, level_benefits: { free: 2 } }])
  expect(await levels.saver(gold)({ ...typed, remark: '满两千' })).toBe(true)
  const written = { ...typed, remark: '满两千', discount_percent: 85, level_benefits: { free: 2 }, level_gifts: {} }
  expect(editLaundryMemberLevel).toHaveBeenCalledWith(3, written)
})

test('a level that was made without an answer is found at the second try', async () => {
  stored.mockResolvedValue([])
  const save = (await open()).saver(null)
  vi.mocked(addLaundryMemberLevel)
    .mockRejectedValueOnce(new ApiError('网络连接失败'))
    .mockRejectedValueOnce(new ApiError('等级名称已存在', 400, undefined, 200))
  expect(await save(typed)).toBe(false)
  stored.mockResolvedValue([gold])
  expect(await save(typed)).toBe(true)
})
