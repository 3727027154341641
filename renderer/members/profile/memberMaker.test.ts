import { expect, test, vi } from 'vitest'
import { getMemberPage, quickAddMember, type Member } from '../../api/members'
import { ApiError } from '../../core/client'
import { memberMaker } from './memberMaker'

vi.mock('../../api/members')

const typed = { mobile: '13900000000', nickname: '李', member_level: 2, register_store_id: 3, remark: '' }
const stored = { member_id: 7, mobile: '13900000000', nickname: '李', member_level: 2 } as Member
const lost = new ApiError('网络连接失败')

test.each([
  { name: 'arrived all the same', before: [], after: [stored], made: true },
  { name: 'never arrived', before: [], after: [], made: false },
  { name: 'was a member before', before: [stored], after: [stored], made: false },
  { name: 'has another level, from another till', before: [], after: [{ ...stored, member_level: 1 }], made: false },
  { name: 'has another remark', before: [], after: [{ ...stored, laundry_remark: '轻柔' }], made: false },
])('a new member whose answer is lost and who $name', async ({ before, after, made }) => {
  const page = (data: Member[]) => ({ data, total: data.length })
  vi.mocked(getMemberPage).mockResolvedValueOnce(page(before)).mockResolvedValueOnce(page(after))
  vi.mocked(quickAddMember).mockRejectedValueOnce(lost)
  const outcome = await memberMaker()(typed).catch((error: unknown) => error)
  expect(outcome).toBe(made ? after[0] : lost)
  vi.resetAllMocks()
})
