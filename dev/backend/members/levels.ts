import type { MemberLevel, MemberLevelWrite } from '../../../renderer/api/members'
import type { Account } from '../accounts/accounts'
import { type Call, Refusal, type Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    memberLevels: LevelRecord[]
  }
}

export type LevelRecord = MemberLevel & { site_id: number }

export function levelRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/member/level', 'laundry_member_level_list', ({ account }): MemberLevel[] =>
    levelsOf(state, account),
  )
  admin.post('laundry/member/level', 'laundry_member_level_add', ({ account, body }: Call<MemberLevelWrite>) => {
    refuseLevel(state, account, body)
    const level_id = Math.max(0, ...state.memberLevels.map(level => level.level_id)) + 1
    const { site_id } = account
    const sort = levelsOf(state, account).length + 1
    state.memberLevels.push({ ...body, site_id, level_id, level_code: '', is_default: 0, status: 1, sort })
  })
  admin.put(
    'laundry/member/level/:id',
    'laundry_member_level_edit',
    ({ account, id, body }: Call<MemberLevelWrite>) => {
      const level = levelsOf(state, account).find(({ level_id }) => level_id === id)
      if (!level) throw new Refusal('会员等级不存在')
      refuseLevel(state, account, body, id)
      Object.assign(level, body)
    },
  )
}

export const levelsOf = (state: State, { site_id }: Account) =>
  state.memberLevels.filter(level => level.site_id === site_id)

export const levelOf = (state: State, { member_level }: { member_level: number }) =>
  state.memberLevels.find(({ level_id }) => level_id === member_level)

function refuseLevel(state: State, account: Account, level: MemberLevelWrite, id = 0): void {
  const name = level.level_name?.trim()
  const discount = Number(level.discount_percent)
  if (!name) throw new Refusal('请输入等级名称')
  if (!Number.isInteger(level.growth) || level.growth < 0) throw new Refusal('成长值须为非负整数')
  if (!(discount >= 0 && discount <= 100)) throw new Refusal('服务折扣须为 0 至 100%')
  if (levelsOf(state, account).some(({ level_id, level_name }) => level_id !== id && level_name === name)) {
    throw new Refusal('等级名称已存在')
  }
}
