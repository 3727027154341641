// @vitest-environment happy-dom
import { ElMessage } from 'element-plus'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { issueMemberCoupon } from '../api/coupons'
import {
  getMemberInfo,
  getMemberOptions,
  getMemberOrders,
  getMemberPage,
  updateMember,
  type Member,
  type MemberOptions,
  type MemberOrder,
  type MemberProfile,
} from '../api/members'
import { reminderLines } from '../common/reminders/remind'
import { endedAfterLeaving } from '../common/deeds/useMoneyRegistration'
import { memberLine } from './memberTexts'
import { useProfileSaves } from './profile/useProfileSaves'
import { useMemberDialogs } from './useMemberDialogs'
import { useMembers } from './useMembers'

const clerk = vi.hoisted(() => ({ keys: [] as string[], route: { query: {} } }))
vi.mock('element-plus')
vi.mock('vue-router', () => ({ useRoute: () => clerk.route }))
vi.mock('../core/useAuthStore', () => ({ useAuthStore: () => ({}) }))
vi.mock('../core/usePermissionStore', () => ({
  usePermissionStore: () => ({
    hasPermission: (key: string) => clerk.keys.includes(key),
    hasAllPermissions: (asked: string[]) => asked.every(key => clerk.keys.includes(key)),
  }),
}))
vi.mock('../api/members')
vi.mock('../api/coupons')

const member = (member_id: number, balance = '0.00') =>
  ({ member_id, balance, mobile: `1380000000${member_id}` }) as Member
const pageOf = (...data: Member[]) => ({ data, total: data.length })
function later<T>() {
  let resolve: (answer: T) => void = () => {}
  return { promise: new Promise<T>(settle => (resolve = settle)), resolve: (answer: T) => resolve(answer) }
}

let scope = effectScope()
afterEach(() => scope.stop())
beforeEach(() => {
  vi.resetAllMocks()
  scope = effectScope()
  clerk.keys = ['laundry_member_info', 'laundry_member_orders']
  clerk.route.query = {}
  vi.mocked(getMemberPage).mockResolvedValue(pageOf(member(1), member(2)))
  vi.mocked(getMemberInfo).mockImplementation(id => Promise.resolve(member(id)))
})
const open = () => scope.run(useMembers)!
const shown = (members: ReturnType<typeof open>) => members.selected?.member_id
const settled = () => new Promise(resolve => setTimeout(resolve))

test('the member whom the address names is shown, unless the clerk has found another one meanwhile', async () => {
  clerk.route.query = { member_id: '7' }
  const members = open()
  await settled()
  expect([shown(members), members.list.rows.length]).toEqual([7, 2])

  for (const found of [[member(1)], []]) {
    const answer = later<Member>()
    vi.mocked(getMemberInfo).mockReturnValueOnce(answer.promise)
    const disturbed = open()
    await settled()
    // Nobody else can be recharged in their place.
    expect(shown(disturbed)).toBeUndefined()
    vi.mocked(getMemberPage).mockResolvedValueOnce(pageOf(...found))
    await disturbed.search()
    answer.resolve(member(7))
    await settled()
    expect(shown(disturbed)).toBe(found[0]?.member_id)
  }
})

test('an answer to a request from before a write doesn’t bring back old values', async () => {
  const members = open()
  await settled()
  const [list, record] = [later<ReturnType<typeof pageOf>>(), later<Member>()]
  vi.mocked(getMemberPage)
    .mockReturnValueOnce(list.promise)
    .mockResolvedValue(pageOf(member(1, '50.00')))
  vi.mocked(getMemberInfo).mockReturnValueOnce(record.promise).mockResolvedValue(member(1, '50.00'))
  void members.select(member(1))
  void members.list.load()
  members.changed(1, { balance: '50.00' })
  list.resolve(pageOf(member(1)))
  record.resolve(member(1))
  await settled()
  expect([members.selected?.balance, members.list.rows[0]?.balance]).toEqual(['50.00', '50.00'])
})

test('a member whose money is booked while the list is loading is shown with the new balance', async () => {
  const list = later<ReturnType<typeof pageOf>>()
  vi.mocked(getMemberPage)
    .mockReturnValueOnce(list.promise)
    .mockResolvedValue(pageOf(member(1, '50.00')))
  const members = open()
  await endedAfterLeaving.trigger(memberLine(member(1)))
  list.resolve(pageOf(member(1)))
  await settled()
  expect(members.selected?.balance).toBe('50.00')
})

test('a reminder says that a balance couldn’t be read, until the list shows it', async () => {
  const members = open()
  await settled()
  vi.mocked(getMemberInfo).mockRejectedValue(new Error('网络连接失败'))
  await members.reread(member(1), '会员余额刷新失败')
  expect(reminderLines.value).toHaveLength(1)
  vi.mocked(getMemberPage).mockResolvedValue(pageOf(member(1, '50.00')))
  await members.search()
  expect(reminderLines.value).toEqual([])

  // Another till has taken money since.
  const late = later<Member>()
  vi.mocked(getMemberInfo).mockReturnValueOnce(late.promise).mockResolvedValue(member(1, '70.00'))
  const first = members.select(member(1))
  await members.select(member(1))
  late.resolve(member(1, '50.00'))
  await first
  expect(members.list.rows[0]?.balance).toBe('70.00')
})

test('the late answer of a saved profile brings back no old balance', async () => {
  const members = open()
  await settled()
  const answer = later<Member>()
  vi.mocked(updateMember).mockReturnValue(answer.promise)
  const saving = useProfileSaves(members).edit(member(1), {} as MemberProfile)
  vi.mocked(getMemberInfo).mockResolvedValue(member(1, '50.00'))
  await members.reread(member(1), '')
  answer.resolve(member(1))
  expect([await saving, members.selected?.balance]).toEqual([true, '50.00'])
})

test('the form for a care remark begins with what a colleague has added since the member was shown', async () => {
  clerk.keys.push('laundry_member_remark_edit')
  const dialogs = useMemberDialogs(open())
  await settled()
  vi.mocked(getMemberInfo).mockResolvedValue({ ...member(1), laundry_remark: '香水过敏' })
  await dialogs.openRemark()
  expect(dialogs.opened).toMatchObject({ dialog: 'remark', member: { laundry_remark: '香水过敏' } })

  // It doesn't open over a clerk who types into the search by then.
  dialogs.close()
  const opening = dialogs.openRemark()
  document.body.appendChild(document.createElement('input')).focus()
  await opening
  document.body.replaceChildren()
  expect(dialogs.opened).toBeUndefined()
})

test('a reminder says that a coupon may have been given, until this member is given it again', async () => {
  const saves = useProfileSaves(open())
  const issue = (to: number) => saves.issueCoupon(member(to), 5)
  vi.mocked(issueMemberCoupon).mockRejectedValueOnce(new Error('网络连接失败')).mockResolvedValue()
  expect([await issue(1), reminderLines.value.length]).toEqual([false, 1])
  expect([await issue(2), reminderLines.value.length]).toEqual([true, 1])
  expect([await issue(1), reminderLines.value.length]).toEqual([true, 0])

  // Once the screen was left, another customer may be served. The text says who has got the coupon.
  scope.stop()
  await issue(1)
  await settled()
  expect(ElMessage.success).toHaveBeenLastCalledWith(`${memberLine(member(1))}：优惠券已发放`)
})

test('the end of a number finds its member, not one who has these digits elsewhere', async () => {
  const former = { ...member(1), mobile: '13800820001' }
  const meant = { ...member(2), mobile: '13800000082' }
  vi.mocked(getMemberPage).mockImplementation(() => Promise.resolve(pageOf(former, meant)))
  const members = open()
  await settled()
  members.filters.keyword = '0082'
  await members.search()
  expect(shown(members)).toBe(2)
  // A member whom the clerk then chooses stays when the list is loaded again.
  await members.select(former)
  await members.list.load()
  expect(shown(members)).toBe(1)
  // Nobody's number ends so: the customer is no member, and nobody gets their money.
  members.filters.keyword = '0820'
  await members.search()
  expect(shown(members)).toBeUndefined()
  await members.selectLevel(2)
  expect(shown(members)).toBeUndefined()
})

test('a member who is chosen while the list loads stays, also if that fails', async () => {
  const members = open()
  await settled()
  vi.mocked(getMemberPage).mockResolvedValueOnce(pageOf(member(3)))
  const loading = members.list.load(2)
  void members.select(member(2))
  await loading
  expect(shown(members)).toBe(2)

  vi.mocked(getMemberPage).mockRejectedValueOnce(new Error('网络连接失败'))
  const failing = members.list.load()
  void members.select(member(7))
  await failing
  expect([shown(members), members.list.failure]).toEqual([7, '网络连接失败'])
})

test('a button pressed twice while its choices load opens one dialog', async () => {
  const choices = later<MemberOptions>()
  vi.mocked(getMemberOptions).mockReturnValue(choices.promise)
  clerk.keys.push('laundry_member_add')
  const dialogs = useMemberDialogs(open())
  const opening = [dialogs.openAdd(), dialogs.openAdd()]
  choices.resolve({ stores: [], member_levels: [], default_member_level_id: 0 })
  await Promise.all(opening)
  expect([dialogs.opened, dialogs.openings]).toEqual([{ dialog: 'add' }, 1])
})

test('without the right to see records, the orders of the list’s first member are shown', async () => {
  clerk.keys = ['laundry_member_orders']
  vi.mocked(getMemberOrders).mockImplementation(id => Promise.resolve({ data: [{ id } as MemberOrder], total: 1 }))
  const members = open()
  await settled()
  expect([members.tabs.visible, members.tabs.records.消费记录.rows]).toEqual([['消费记录'], [{ id: 1 }]])

  vi.mocked(getMemberPage).mockRejectedValue(new Error('网络连接失败'))
  await members.search()
  expect([shown(members), members.tabs.records.消费记录.rows]).toEqual([undefined, []])
})
