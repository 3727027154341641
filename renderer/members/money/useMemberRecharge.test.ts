// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getMemberRechargeOptions, recordMemberRecharge, type Member } from '../../api/members'
import { reminderLines } from '../../common/reminders/remind'
import { ApiError } from '../../core/client'
import { useMemberRecharge } from './useMemberRecharge'

const shown = vi.hoisted(() => [] as string[])
const auth = vi.hoisted(() => ({ currentStoreId: 3 }))
vi.mock('element-plus', () => {
  const show = (message: string) => void shown.push(message)
  return { ElMessage: { error: show, success: show } }
})
vi.mock('../../core/useAuthStore', () => ({ useAuthStore: () => auth }))
vi.mock('../../api/members')

const sent = () => vi.mocked(recordMemberRecharge).mock.calls
const member = { member_id: 7, nickname: '王小明', mobile: '13800000007' } as Member
const reminders = () => reminderLines.value.map(({ text }) => text)

async function openDialog(whose = member) {
  const scope = effectScope()
  const succeeded = vi.fn()
  const recharging = scope.run(() => useMemberRecharge({ member: whose, storeId: () => 3, succeeded }))!
  await vi.waitFor(() => expect(recharging.tiers.loading).toBe(false))
  return { recharging, succeeded, close: () => scope.stop() }
}

beforeEach(() => {
  vi.resetAllMocks()
  shown.length = 0
  auth.currentStoreId = 3
  const tier = { tier_id: 9, recharge_amount: '500.00', gift_balance: '50.00' }
  vi.mocked(getMemberRechargeOptions).mockResolvedValue([tier])
})

test.each([
  ...['0.01', '100', '100.5', '9999999999.99'].map(amount => ({ amount, refused: false })),
  ...['', '0', '0.00', '01', '1.234', '.5', '-1', '12345678901'].map(amount => ({ amount, refused: true })),
])('"$amount" is refused: $refused', async ({ amount, refused }) => {
  const { recharging } = await openDialog()
  Object.assign(recharging.form, { amount, confirmed: true })
  expect(recharging.complaint()?.field).toBe(refused ? 'amount' : undefined)
})

test('a retry carries the same number; another opening has its own, and can’t be saved in another store', async () => {
  const { recharging, succeeded, close } = await openDialog()
  recharging.selectTier(9)
  recharging.form.confirmed = true
  vi.mocked(recordMemberRecharge).mockRejectedValueOnce(new ApiError('超时', 504, {}, 504))
  expect(await recharging.register()).toBe(false)
  expect([recharging.form.confirmed, recharging.mayBeBooked]).toEqual([true, true])

  expect(reminders()).toEqual(['超时；充值可能已入账，请直接在本窗口重试，不会重复登记'])

  const saving = recharging.register()
  recharging.selectTier(0)
  recharging.form.amount = '7'
  expect(await saving).toBe(true)
  expect([reminders(), shown]).toEqual([[], ['充值登记成功，本金 ¥500.00、赠送 ¥50.00 已到账']])
  expect([recharging.mayBeBooked, succeeded.mock.calls.length]).toEqual([false, 1])
  const [first, second] = sent()
  expect(second).toEqual(first)
  expect(first).toMatchObject([7, { tier_id: 9, amount: '500.00', store_id: 3 }])

  close()
  const next = (await openDialog()).recharging
  expect(next.form.request_id).not.toBe(first![1].request_id)
  auth.currentStoreId = 4
  expect(next.complaint()).toEqual({ text: '当前门店已变更，请重新打开充值窗口' })
})

test('after a refused retry it is still unknown whether the first try was booked, also after a restart', async () => {
  const { recharging } = await openDialog()
  const afterRestart = () => localStorage.getItem('laundry.pos.after-restart')
  vi.mocked(recordMemberRecharge)
    .mockRejectedValueOnce(new ApiError('超时'))
    .mockRejectedValueOnce(new ApiError('该编号已用于另一笔登记', 409, {}, 200))
  await recharging.register()
  await recharging.register()
  expect(afterRestart()).toContain('王小明 · 13800000007：充值可能已入账')
  await recharging.register()
  expect(afterRestart()).toBe('[]')
})

test.each([
  { left: 'before', error: new ApiError('超时'), reads: '超时；充值可能已入账，请先核对记录，勿重复登记' },
  { left: 'after', error: new ApiError('超时'), reads: '超时；充值可能已入账，请先核对记录，勿重复登记' },
  { left: 'before', error: new ApiError('会员已停用', 400, {}, 200), reads: '会员充值登记失败，会员已停用' },
])('the window is closed $left “$error.message”: the reminder names the member', async ({ left, error, reads }) => {
  const { recharging, close } = await openDialog()
  let fail: (error: Error) => void = () => {}
  vi.mocked(recordMemberRecharge).mockReturnValueOnce(new Promise((_, reject) => (fail = reject)))
  const saving = recharging.register()
  if (left === 'before') close()
  fail(error)
  await saving
  if (left === 'after') close()
  expect(reminders()[0]).toBe(`王小明 · 13800000007：${reads}`)
})

test.each([
  { outcome: 'booked', requests: 1, reads: ['王小明 · 13800000007：充值可能已入账，本次未重复登记，请先核对记录'] },
  { outcome: 'refused', requests: 2, reads: [] },
])('closed, then $outcome: only the same member’s next window waits', async ({ outcome, requests, reads }) => {
  for (const { close } of reminderLines.value) close()
  let answer = () => {}
  vi.mocked(recordMemberRecharge).mockImplementationOnce(async () => {
    await new Promise<void>(resolve => (answer = resolve))
    if (outcome === 'refused') throw new ApiError('系统繁忙', 400, {}, 200)
  })
  const first = await openDialog()
  void first.recharging.register()
  first.close()
  const ofNamesake = await openDialog({ ...member, member_id: 8 })
  expect(await ofNamesake.recharging.register()).toBe(true)

  const again = (await openDialog()).recharging.register()
  answer()
  expect(await again).toBe(true)
  expect(sent().filter(([id]) => id === 7)).toHaveLength(requests)
  expect(reminders()).toEqual(reads)
})
