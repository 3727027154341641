import { expect, test, vi } from 'vitest'
import { getMemberPage, quickAddMember, type Member } from '../../api/members'
import { ApiError } from '../../core/client'
import { memberMaker } from './memberMaker'

vi.mock('../../api/members')

const typed = { mobile: '13900000000', nickname: '李', member_level: 2, register_store_id: 3, remark: '' }
const stored = { member_id: 7, mobile: '13900000000', nickname: '李', member_level: 2 } as Member
const lost = new ApiError('网络连接失败')

test.each([
  { name: 'arrived all the same', found: [stored], made: true },
  { name: 'never arrived', found: [], made: false },
  { name: 'has the number of somebody else', found: [{ ...stored, nickname: '王' }], made: false },
])('a new member whose answer is lost and who $name', async ({ found, made }) => {
  vi.mocked(getMemberPage).mockResolvedValueOnce({ data: found, total: found.length })
  vi.mocked(quickAddMember).mockRejectedValueOnce(lost)
  const outcome = await memberMaker()(typed).catch((error: unknown) => error)
  expect(outcome).toBe(made ? stored : lost)
  vi.resetAllMocks()
})
