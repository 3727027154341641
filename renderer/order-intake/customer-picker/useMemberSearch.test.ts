import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { getMemberPage, type Member } from '../../api/members'
import { member } from '../testShop'
import { useMemberSearch } from './useMemberSearch'

vi.mock('../../api/members')
vi.mock('element-plus', () => ({ ElMessage: { error: () => {} } }))

const people = ['13800000001', '13800000002', '13911112222'].map((mobile, at) => ({ ...member, member_id: at, mobile }))
const [first, second, other] = people as [Member, Member, Member]
const asked = () => vi.mocked(getMemberPage).mock.calls.map(([{ keyword }]) => keyword)

const scope = effectScope()
async function openSearch(customer: Member | null = null) {
  const search = scope.run(() => useMemberSearch(customer))!
  await vi.advanceTimersByTimeAsync(0)
  return search
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.mocked(getMemberPage)
    .mockReset()
    .mockImplementation(async ({ keyword = '' }) => {
      const data = people.filter(({ mobile }) => mobile.includes(keyword))
      return { data, total: data.length, last_page: 1 }
    })
})
afterEach(() => vi.useRealTimers())

test('searches once for each pause in typing, and keeps the chosen member on top', async () => {
  const search = await openSearch(other)
  search.type('1')
  search.type('138')
  search.type('13')
  search.type('138 ')
  await vi.advanceTimersByTimeAsync(300)
  expect(search.members).toEqual([other, first, second])
  expect(search.marked).toBe(null)
  search.type('138')
  await vi.advanceTimersByTimeAsync(300)
  expect(asked()).toEqual([undefined, '138'])

  vi.mocked(getMemberPage).mockRejectedValueOnce(new Error('忙'))
  search.type('139')
  await vi.advanceTimersByTimeAsync(300)
  expect([search.members, search.found.failure]).toEqual([[other], '忙'])
  search.type('139')
  await vi.advanceTimersByTimeAsync(300)
  expect([search.members, search.found.failure]).toEqual([[other], ''])

  // The rows stay where they are, so that a double click doesn't hit the next one.
  search.type('138')
  await vi.advanceTimersByTimeAsync(300)
  search.choose(second)
  expect(search.members).toEqual([other, first, second])
})

test('Enter takes a member only if nobody else fits the text, or if the clerk has moved to them', async () => {
  const search = await openSearch(other)
  expect(await search.meant()).toBe(other)
  search.type('138')
  expect([await search.meant(), await search.meant()]).toEqual([null, null])
  search.move(1)
  expect(await search.meant()).toBe(first)

  search.type('0001')
  expect(await search.meant()).toBe(first)
  search.type('0002')
  search.move(1)
  expect(await search.meant()).toBe(second)
  search.type('0001')
  const late = search.meant()
  search.type('00021')
  expect(await late).toBe(null)
  expect(await search.meant()).toBe(null)
  // Nobody's number ends so. One has these digits in the middle.
  search.type('1111')
  expect(await search.meant()).toBe(null)
})

test('a number that is searched for again after a failure is nobody’s only once the answer says so', async () => {
  const search = await openSearch()
  search.type(first.mobile)
  await vi.advanceTimersByTimeAsync(300)
  vi.mocked(getMemberPage).mockRejectedValueOnce(new Error('忙'))
  search.type('1380')
  await vi.advanceTimersByTimeAsync(300)
  search.type(first.mobile)
  void search.search()
  expect([search.unknownMobile, search.isAnybodyMeant]).toEqual(['', true])
  expect(await search.meant()).toBe(first)
})
