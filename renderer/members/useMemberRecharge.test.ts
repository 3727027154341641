import { beforeEach, expect, test, vi } from 'vitest'
import { nextTick, ref, shallowRef } from 'vue'
import { getMemberRechargeOptions, recordMemberRecharge, type Member } from '../api/members'
import { ApiError } from '../core/client'
import { useMemberRecharge } from './useMemberRecharge'

const shown = vi.hoisted(() => [] as string[])
const auth = vi.hoisted(() => ({ currentStoreId: 3 }))
vi.mock('element-plus', () => {
  const show = (text: string) => void shown.push(text)
  return { ElMessage: { warning: show, error: show, success: show } }
})
vi.mock('../core/useAuthStore', () => ({ useAuthStore: () => auth }))
vi.mock('../api/members')

const sent = () => vi.mocked(recordMemberRecharge).mock.calls

async function openDialog() {
  const isOpen = ref(true)
  const member = shallowRef<Partial<Member> | null>({ member_id: 7 })
  const succeeded = vi.fn()
  const recharging = useMemberRecharge({ isOpen, member: () => member.value as Member, storeId: () => 3, succeeded })
  await vi.waitFor(() => expect(recharging.tiersLoading.value).toBe(false))
  return { ...recharging, isOpen, member, succeeded }
}

beforeEach(() => {
  vi.resetAllMocks()
  shown.length = 0
  auth.currentStoreId = 3
  const tier = { tier_id: 9, recharge_amount: '500.00', gift_balance: '50.00' }
  vi.mocked(getMemberRechargeOptions).mockResolvedValue([tier])
})

test.each([
  ...['0.01', '100', '100.5', '9999999999.99'].map(amount => ({ amount, sends: true })),
  ...['', '0', '0.00', '01', '1.234', '.5', '-1', '12345678901'].map(amount => ({ amount, sends: false })),
])('"$amount" is sent: $sends', async ({ amount, sends }) => {
  const { form, saveRecharge } = await openDialog()
  Object.assign(form, { amount, confirmed: true })
  await saveRecharge()
  expect(sent().map(([, recharge]) => recharge.amount)).toEqual(sends ? [amount] : [])
})

test('a retry carries the same number and is booked for the member whom the dialog was opened for', async () => {
  const { form, saveRecharge, selectTier, member, isOpen, succeeded } = await openDialog()
  selectTier(9)
  form.confirmed = true
  member.value = { member_id: 8 }
  vi.mocked(recordMemberRecharge).mockRejectedValueOnce(new ApiError('网络连接失败'))
  await saveRecharge()
  expect([isOpen.value, form.confirmed, shown]).toEqual([
    true,
    true,
    [expect.stringMatching(/^网络连接失败；.*请直接在本窗口重试/)],
  ])

  const saving = saveRecharge()
  selectTier(0)
  form.amount = '7'
  await saving
  expect(shown.at(-1)).toBe('充值登记成功，本金 ¥500.00、赠送 ¥50.00 已到账')
  expect([isOpen.value, succeeded.mock.calls.length]).toEqual([false, 1])
  const [first, second] = sent()
  expect(second).toEqual(first)
  expect(first).toMatchObject([7, { tier_id: 9, amount: '500.00', store_id: 3 }])

  isOpen.value = true
  await nextTick()
  expect(form).toMatchObject({ amount: '', confirmed: false, tier_id: 0 })
  expect(form.request_id).not.toBe(first![1].request_id)
})

test('sends nothing when the store or the customer is another one by then', async () => {
  const { form, saveRecharge, member } = await openDialog()
  Object.assign(form, { amount: '7', confirmed: true })
  auth.currentStoreId = 4
  await saveRecharge()
  member.value = null
  await saveRecharge()
  expect(shown).toEqual(['当前门店已变更，请重新打开充值窗口', '当前会员已变更，请重新打开充值窗口'])
  expect(sent()).toEqual([])
})
