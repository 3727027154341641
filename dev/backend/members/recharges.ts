import type { MemberRecharge, MemberRechargeRequest, MemberRechargeTier } from '../../../renderer/api/members'
import type { Account } from '../accounts/accounts'
import { type Call, Refusal, type Routes } from '../frame'
import { changeBalance, memberOf } from './members'
import { cents, readCents, yuan } from '../money'
import { once } from '../once'
import type { State } from '../state'
import { storeOf } from '../stores/stores'

declare module '../state' {
  interface State {
    rechargeTiers: RechargeTier[]
    recharges: Recharge[]
  }
}

export type Recharge = MemberRecharge & { member_id: number }
export type RechargeTier = MemberRechargeTier & { store_id: number }

/** The store at the university has none. */
export const seedRechargeTiers = (): RechargeTier[] =>
  [11, 21, 22].flatMap(store_id =>
    [
      ['200.00', '10.00'],
      ['500.00', '50.00'],
      ['1000.00', '150.00'],
    ].map(([recharge_amount = '', gift_balance = ''], at) => ({
      tier_id: store_id * 10 + at,
      store_id,
      recharge_amount,
      gift_balance,
    })),
  )

const payTypeNames: Record<string, string> = { CASH: '现金', WECHAT: '微信', ALIPAY: '支付宝', OTHER: '其他' }

export function rechargeRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/member/:id/recharge/options', 'laundry_member_recharge_options', ({ account, id, query }) => {
    memberOf(state, account, id)
    const store = storeOf(state, account, Number(query.store_id))
    return state.rechargeTiers.filter(({ store_id }) => store_id === store.id)
  })
  admin.post(
    'laundry/member/:id/recharge',
    'laundry_member_recharge_add',
    ({ account, id, body }: Call<MemberRechargeRequest>) =>
      once(state, body.request_id, [id, body], () => recharge(state, account, id, body)),
  )
}

/** The gift belongs to the tier. */
function recharge(state: State, account: Account, memberId: number, asked: MemberRechargeRequest): Recharge {
  const member = memberOf(state, account, memberId)
  const store = storeOf(state, account, asked.store_id)
  const amount = readCents(asked.amount)
  const payType = payTypeNames[asked.pay_type]
  if (!amount) throw new Refusal('请输入大于零且最多两位小数的充值金额')
  if (!payType) throw new Refusal('请选择收款方式')
  if (asked.confirmed !== true) throw new Refusal('请先确认门店已实际收到款项')

  const tier = state.rechargeTiers.find(({ tier_id, store_id }) => tier_id === asked.tier_id && store_id === store.id)
  if (asked.tier_id && (!tier || cents(tier.recharge_amount) !== amount)) {
    throw new Refusal('充值档位已变化，请重新选择')
  }
  const now = Math.floor(Date.now() / 1000)
  const done: Recharge = {
    id: state.recharges.length + 1,
    recharge_no: `CZ${String(state.recharges.length + 1).padStart(8, '0')}`,
    store_name: store.store_name,
    recharge_amount: yuan(amount),
    gift_balance: tier?.gift_balance ?? '0.00',
    pay_type_name: payType,
    transaction_no: asked.transaction_no,
    credited_at: now,
    member_id: memberId,
  }
  state.recharges.push(done)
  const gift = cents(done.gift_balance)
  const entry = { from_type: 'RECHARGE', from_type_name: '会员充值', memo: asked.remark, create_time: now }
  changeBalance(state, member, amount, entry)
  if (gift) changeBalance(state, member, gift, { ...entry, from_type: 'RECHARGE_GIFT', from_type_name: '充值赠送' })
  return done
}
