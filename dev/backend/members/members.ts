import type { Member, MemberBalanceLog, MemberLevel, MemberOptions, NewMember } from '../../../renderer/api/members'
import type { Account } from '../accounts/accounts'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { cents, yuan } from '../money'
import type { State } from '../state'
import { storeOf } from '../stores/stores'

declare module '../state' {
  interface State {
    memberLevels: LevelRecord[]
    members: MemberRecord[]
    balanceLogs: BalanceLog[]
  }
}

/** A member as it is kept; the names and the discount follow from the level and the store. */
export interface MemberRecord extends Omit<
  Member,
  'member_level_name' | 'member_discount_percent' | 'register_store_name'
> {
  site_id: number
  register_store_id: number
}

export type LevelRecord = MemberLevel & { site_id: number }

export type BalanceLog = MemberBalanceLog & { member_id: number }

export function memberRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/member', ['laundry_member_search', 'laundry_member_list'], ({ account, query }) => {
    const { keyword = '', member_level } = query
    const level = Number(member_level) || 0
    const found = state.members
      .filter(({ site_id }) => site_id === account.site_id)
      .filter(member => !level || member.member_level === level)
      .filter(({ mobile, nickname, member_no }) => [mobile, nickname, member_no].some(text => text.includes(keyword)))
      .reverse()
    const page = pageOf(found, query)
    return { ...page, data: page.data.map(member => shownMember(state, member)) }
  })
  admin.get('laundry/member/options', 'laundry_member_options', ({ account }): MemberOptions => {
    const levels = levelsOf(state, account)
    return {
      stores: state.stores
        .filter(({ id, status }) => account.stores[id] && status === 1)
        .map(({ id, store_name, store_short_name }) => ({ id, store_name, store_short_name })),
      member_levels: levels,
      default_member_level_id: levels.find(({ is_default }) => is_default)?.level_id ?? 0,
    }
  })
  admin.get('laundry/member/:id', ['laundry_member_search', 'laundry_member_info'], ({ account, id }) =>
    shownMember(state, memberOf(state, account, id)),
  )
  admin.post('laundry/member', 'laundry_member_add', ({ account, body }: Call<NewMember>) =>
    shownMember(state, addMember(state, account, body)),
  )
}

export function memberOf(state: State, { site_id }: Account, id: number): MemberRecord {
  const member = state.members.find(member => member.member_id === id && member.site_id === site_id)
  if (!member) throw new Refusal('会员不存在')
  return member
}

const levelOf = (state: State, { member_level }: MemberRecord) =>
  state.memberLevels.find(({ level_id }) => level_id === member_level)

/** What the member pays of a price that takes part in the discount. Without a member: all of it. */
export function memberPercent(state: State, account: Account, id: number): number | string {
  const level = id ? levelOf(state, memberOf(state, account, id)) : undefined
  return level?.discount_percent ?? 100
}

const levelsOf = (state: State, { site_id }: Account) =>
  state.memberLevels.filter(level => level.site_id === site_id && level.status === 1)

function shownMember(state: State, member: MemberRecord): Member {
  const level = levelOf(state, member)
  return {
    ...member,
    member_level_name: level?.level_name ?? '',
    member_discount_percent: level?.discount_percent ?? 100,
    register_store_name: state.stores.find(({ id }) => id === member.register_store_id)?.store_name ?? '',
  }
}

function addMember(state: State, account: Account, added: NewMember): MemberRecord {
  const nickname = added.nickname?.trim()
  if (!nickname) throw new Refusal('请输入会员姓名')
  if (!/^1\d{10}$/.test(added.mobile)) throw new Refusal('请输入有效的手机号')
  if (state.members.some(({ site_id, mobile }) => site_id === account.site_id && mobile === added.mobile)) {
    throw new Refusal('该手机号已是会员')
  }
  const level = levelsOf(state, account).find(({ level_id, is_default }) =>
    added.member_level ? level_id === added.member_level : is_default,
  )
  if (!level) throw new Refusal('会员等级不存在或已停用')
  const member_id = Math.max(0, ...state.members.map(member => member.member_id)) + 1
  const member: MemberRecord = {
    ...blankMember,
    site_id: account.site_id,
    member_id,
    member_no: memberNo(member_id),
    nickname,
    mobile: added.mobile,
    member_level: level.level_id,
    register_store_id: storeOf(state, account, added.register_store_id).id,
    create_time: Math.floor(Date.now() / 1000),
    laundry_remark: added.remark,
  }
  state.members.push(member)
  return member
}

export const memberNo = (id: number) => `HY${String(id).padStart(6, '0')}`

export const blankMember = {
  nickname: '',
  headimg: '',
  sex: 0,
  birthday: '',
  balance: '0.00',
  point: 0,
  status: 1,
  laundry_remark: '',
}

/** Every movement of a balance stands in its log. */
export function changeBalance(
  state: State,
  member: MemberRecord,
  change: number,
  entry: Pick<BalanceLog, 'from_type' | 'from_type_name' | 'memo' | 'create_time'>,
): void {
  member.balance = yuan(cents(member.balance) + change)
  state.balanceLogs.push({
    ...entry,
    id: state.balanceLogs.length + 1,
    member_id: member.member_id,
    account_data: yuan(change),
    account_sum: member.balance,
  })
}
