import type { MemberBalanceAdjustment, MemberBalanceLog } from '../../../renderer/api/members'
import type { Account } from '../accounts/accounts'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { cents, readCents, yuan } from '../money'
import { once } from '../once'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { memberOf, type MemberRecord } from './members'

declare module '../state' {
  interface State {
    balanceLogs: BalanceLog[]
  }
}

/** A change of a member's balance. The balance after it is computed from all changes up to then. */
export type BalanceLog = Omit<MemberBalanceLog, 'account_sum'> & { member_id: number }

const reasons: Record<string, string> = {
  RECHARGE_CORRECTION: '充值纠错',
  REFUND_CORRECTION: '退款纠错',
  BUSINESS_CORRECTION: '业务补录',
  OTHER: '其他',
}

export function balanceRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/member/:id/balance-log', 'laundry_member_balance_log', ({ account, id, query }) =>
    pageOf(balanceLog(state, memberOf(state, account, id)).reverse(), query),
  )
  admin.post(
    'laundry/member/:id/balance-adjustment',
    'laundry_member_balance_adjust',
    ({ account, id, body }: Call<MemberBalanceAdjustment>) =>
      once(state, body.request_id, [id, body], () => adjust(state, account, memberOf(state, account, id), body)),
  )
}

/** A member's balance changes by time, each with the balance after it. */
export function balanceLog(state: State, { member_id }: MemberRecord): MemberBalanceLog[] {
  let sum = 0
  // The changes aren't read by `cents`, since they can be negative.
  return state.balanceLogs
    .filter(log => log.member_id === member_id)
    .sort((one, other) => one.create_time - other.create_time || one.id - other.id)
    .map(log => ({ ...log, account_sum: yuan((sum += Math.round(Number(log.account_data) * 100))) }))
}

/** The lowest balance since the given time, in cents. */
export function leastBalance(state: State, member: MemberRecord, since: number): number {
  const log = balanceLog(state, member)
  const first = log.findLastIndex(({ create_time }) => create_time <= since)
  return first < 0 ? 0 : Math.min(...log.slice(first).map(({ account_sum }) => cents(account_sum)))
}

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
  })
}

function adjust(state: State, account: Account, member: MemberRecord, asked: MemberBalanceAdjustment) {
  const store = storeOf(state, account, asked.store_id)
  if (account.stores[store.id] !== 'OWNER') throw new Refusal('仅店主可以调整会员余额', 403)
  const amount = readCents(asked.amount)
  if (!amount) throw new Refusal('请输入大于零、最多八位整数和两位小数的调整金额')
  if (!reasons[asked.reason_code]) throw new Refusal('请选择调整原因')
  if (asked.memo.trim().length < 2) throw new Refusal('调整说明至少填写 2 个字符')
  if (asked.confirmed !== true) throw new Refusal('请先确认本次会员余额调整')
  const isDeduction = asked.direction === 'DEDUCT'
  if (isDeduction && amount > cents(member.balance)) throw new Refusal('扣减金额不能大于当前会员余额')
  changeBalance(state, member, isDeduction ? -amount : amount, {
    from_type: 'ADJUSTMENT',
    from_type_name: '余额调整',
    memo: `${reasons[asked.reason_code]}：${asked.memo.trim()}`,
    create_time: Math.floor(Date.now() / 1000),
  })
  return { after_balance: member.balance, direction: asked.direction, change_amount: yuan(amount) }
}
