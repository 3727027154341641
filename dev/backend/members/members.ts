import type { Member, MemberOptions, MemberOrder, MemberProfile, NewMember } from '../../../renderer/api/members'
import { payTypeNames } from '../../../renderer/common/values/payTypeNames'
import { payStatusLabel, statusLabel } from '../../../renderer/common/values/statusNames'
import type { Account } from '../accounts/accounts'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import type { Order } from '../orders/orders'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { levelOf, levelsOf } from './levels'

declare module '../state' {
  interface State {
    members: MemberRecord[]
  }
}

/** A member as it is stored. Names and discount are derived from level and store. */
export interface MemberRecord extends Omit<
  Member,
  'member_level_name' | 'member_discount_percent' | 'register_store_name'
> {
  site_id: number
  register_store_id: number
}

export function memberRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/member', ['laundry_member_search', 'laundry_member_list'], ({ account, query }) => {
    const { keyword = '', member_level } = query
    const level = Number(member_level) || 0
    const found = state.members
      .filter(({ site_id }) => site_id === account.site_id)
      .filter(member => !level || member.member_level === level)
      .filter(({ mobile, nickname, member_no }) => [mobile, nickname, member_no].some(text => text.includes(keyword)))
      .reverse()
    // Customers often say the last digits of their number, so members whose number ends like that come first.
    found.sort((one, other) => Number(other.mobile.endsWith(keyword)) - Number(one.mobile.endsWith(keyword)))
    const page = pageOf(found, query)
    return { ...page, data: page.data.map(member => shownMember(state, member)) }
  })
  admin.get('laundry/member/options', 'laundry_member_options', ({ account }): MemberOptions => {
    const levels = levelsOf(state, account).filter(({ status }) => status === 1)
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
  admin.put('laundry/member/:id', 'laundry_member_edit', ({ account, id, body }: Call<MemberProfile>) => {
    const member = memberOf(state, account, id)
    const { remark, ...profile } = body
    refuseProfile(state, account, profile, id)
    if (profile.member_level !== member.member_level) levelFor(state, account, profile.member_level)
    return shownMember(state, Object.assign(member, profile, { laundry_remark: remark }))
  })
  admin.put(
    'laundry/member/:id/remark',
    'laundry_member_remark_edit',
    ({ account, id, body }: Call<{ remark: string }>) => {
      memberOf(state, account, id).laundry_remark = body.remark
    },
  )
  admin.get('laundry/member/:id/orders', 'laundry_member_orders', ({ account, id, query }) => {
    const { member_id } = memberOf(state, account, id)
    const orders = state.orders.filter(order => order.member_id === member_id)
    const page = pageOf(
      orders.sort((one, other) => other.create_time - one.create_time),
      query,
    )
    return { ...page, data: page.data.map(shownOrder) }
  })
}

export function memberOf(state: State, { site_id }: Account, id: number): MemberRecord {
  const member = state.members.find(member => member.member_id === id && member.site_id === site_id)
  if (!member) throw new Refusal('会员不存在')
  return member
}

/** The percentage of a price that the member pays; 100 without a member. */
export function memberPercent(state: State, account: Account, id: number): number | string {
  const level = id ? levelOf(state, memberOf(state, account, id)) : undefined
  return level?.discount_percent ?? 100
}

function shownMember(state: State, member: MemberRecord): Member {
  const level = levelOf(state, member)
  return {
    ...member,
    member_level_name: level?.level_name ?? '',
    member_discount_percent: level?.discount_percent ?? 100,
    register_store_name: state.stores.find(({ id }) => id === member.register_store_id)?.store_name ?? '',
  }
}

const shownOrder = (order: Order): MemberOrder => ({
  id: order.id,
  order_no: order.order_no,
  store_name: order.store_name,
  item_count: order.item_count,
  payable_amount: order.payable_amount,
  payment_type_name: order.payment_methods.map(type => payTypeNames[type]).join('、'),
  order_status: order.order_status,
  pay_status: order.pay_status,
  order_status_name: statusLabel(order.order_status),
  pay_status_name: payStatusLabel(order.pay_status),
  create_time: order.create_time,
})

function addMember(state: State, account: Account, added: NewMember): MemberRecord {
  refuseProfile(state, account, added)
  const member_id = Math.max(0, ...state.members.map(member => member.member_id)) + 1
  const member: MemberRecord = {
    ...blankMember,
    site_id: account.site_id,
    member_id,
    member_no: memberNo(member_id),
    nickname: added.nickname.trim(),
    mobile: added.mobile,
    member_level: levelFor(state, account, added.member_level).level_id,
    register_store_id: storeOf(state, account, added.register_store_id).id,
    create_time: Math.floor(Date.now() / 1000),
    laundry_remark: added.remark,
  }
  state.members.push(member)
  return member
}

function refuseProfile(state: State, { site_id }: Account, profile: { nickname: string; mobile: string }, id = 0) {
  if (!profile.nickname?.trim()) throw new Refusal('请输入会员姓名')
  if (!/^1\d{10}$/.test(profile.mobile)) throw new Refusal('请输入有效的手机号')
  const isTaken = state.members.some(
    member => member.site_id === site_id && member.member_id !== id && member.mobile === profile.mobile,
  )
  if (isTaken) throw new Refusal('该手机号已是会员')
}

/** The level with this id, if it can be given to members; 0 stands for the site's default level. */
function levelFor(state: State, account: Account, id: number) {
  const level = levelsOf(state, account)
    .filter(({ status }) => status === 1)
    .find(({ level_id, is_default }) => (id ? level_id === id : is_default))
  if (!level) throw new Refusal('会员等级不存在或已停用')
  return level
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
