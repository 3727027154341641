import type { MemberRecharge, MemberRechargeRequest } from '../../../renderer/api/members'
import type { Account } from '../accounts/accounts'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { countSale, rechargeTiersIn } from '../marketing/sales'
import { cents, readCents, yuan } from '../money'
import { once } from '../once'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { changeBalance } from './balance'
import { memberOf, type MemberRecord } from './members'

declare module '../state' {
  interface State {
    recharges: Recharge[]
  }
}

export type Recharge = MemberRecharge & { member_id: number }

/** Ways of paying that the shop handles itself, without an online payment. */
export const offlinePayTypes: Record<string, string> = { CASH: '现金', WECHAT: '微信', ALIPAY: '支付宝', OTHER: '其他' }

export function rechargeRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/member/:id/recharge/options', 'laundry_member_recharge_options', ({ account, id, query }) => {
    const { member_id } = memberOf(state, account, id)
    const store = storeOf(state, account, Number(query.store_id))
    return rechargeTiersIn(state, store.id, member_id)
  })
  admin.get('laundry/member/:id/recharge', 'laundry_member_recharge_list', ({ account, id, query }) => {
    const { member_id } = memberOf(state, account, id)
    const recharges = state.recharges.filter(recharge => recharge.member_id === member_id)
    return pageOf(
      recharges.sort((one, other) => other.credited_at - one.credited_at),
      query,
    )
  })
  admin.post(
    'laundry/member/:id/recharge',
    'laundry_member_recharge_add',
    ({ account, id, body }: Call<MemberRechargeRequest>) =>
      once(state, body.request_id, [id, body], () => recharge(state, account, id, body)),
  )
}

function recharge(state: State, account: Account, memberId: number, asked: MemberRechargeRequest): Recharge {
  const member = memberOf(state, account, memberId)
  const store = storeOf(state, account, asked.store_id)
  const amount = readCents(asked.amount)
  if (!amount) throw new Refusal('请输入大于零且最多两位小数的充值金额')
  if (!offlinePayTypes[asked.pay_type]) throw new Refusal('请选择收款方式')
  if (asked.confirmed !== true) throw new Refusal('请先确认门店已实际收到款项')
  const tier = rechargeTiersIn(state, store.id, memberId).find(({ tier_id }) => tier_id === asked.tier_id)
  if (asked.tier_id && (!tier || cents(tier.recharge_amount) !== amount)) {
    throw new Refusal('充值档位已变化，请重新选择')
  }
  if (tier) countSale(state, tier.activity_id, 1)
  return credit(state, member, { ...asked, store_name: store.store_name, gift: tier?.gift_balance })
}

interface Credit extends Pick<MemberRechargeRequest, 'amount' | 'pay_type' | 'transaction_no' | 'remark'> {
  store_name: string
  /** The tier's gift. */
  gift?: string
}

/** Adds a recharge and its gift to the member's balance. */
export function credit(state: State, member: MemberRecord, asked: Credit, now = Date.now() / 1000): Recharge {
  const id = state.recharges.length + 1
  const credited_at = Math.floor(now)
  const done: Recharge = {
    id,
    recharge_no: `CZ${String(id).padStart(8, '0')}`,
    store_name: asked.store_name,
    recharge_amount: yuan(cents(asked.amount)),
    gift_balance: asked.gift ?? '0.00',
    pay_type_name: offlinePayTypes[asked.pay_type] ?? '',
    transaction_no: asked.transaction_no,
    credited_at,
    member_id: member.member_id,
  }
  state.recharges.push(done)
  const entry = { from_type: 'RECHARGE', from_type_name: '会员充值', memo: asked.remark, create_time: credited_at }
  changeBalance(state, member, cents(done.recharge_amount), entry)
  const gift = cents(done.gift_balance)
  if (gift) changeBalance(state, member, gift, { ...entry, from_type: 'RECHARGE_GIFT', from_type_name: '充值赠送' })
  return done
}
