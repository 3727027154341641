import type { PromoterOverview, PromoterWithdrawRequest } from '../../../renderer/api/marketing'
import { type Call, Refusal, type Routes } from '../frame'
import { cents, readCents, yuan } from '../money'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** The promoter of each site; other sites haven't become promoters. */
    promoters: Map<number, Promoter>
  }
}

type Promoter = NonNullable<PromoterOverview['promoter']> & Pick<PromoterOverview, 'relations'>

const day = 86_400

export function seedPromoters(state: State): void {
  const now = Math.floor(Date.now() / 1000)
  state.promoters = new Map([
    [
      102,
      {
        promoter_code: 'YZ2026',
        available_amount: '1286.50',
        frozen_amount: '200.00',
        withdrawn_amount: '3400.00',
        relations: [
          { id: 3, site_name: '蓝湾自助洗衣', target_site_id: 208, bind_time: now - 9 * day, status: 1 },
          { id: 2, site_name: '', target_site_id: 177, bind_time: now - 41 * day, status: 1 },
          { id: 1, site_name: '老街干洗', target_site_id: 139, bind_time: now - 160 * day, status: 0 },
        ],
      },
    ],
  ])
}

export function promoterRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/promoter/overview', 'laundry_promoter_overview', ({ account }): PromoterOverview => {
    const known = state.promoters.get(account.site_id)
    if (!known) return { promoter: null, relation_count: 0, relations: [] }
    const { relations, ...promoter } = known
    return { promoter, relation_count: relations.length, relations }
  })
  admin.post(
    'laundry/promoter/withdraw',
    'laundry_promoter_site_withdraw_add',
    ({ account, body }: Call<PromoterWithdrawRequest>) => {
      const promoter = state.promoters.get(account.site_id)
      if (!promoter) throw new Refusal('当前商户尚未开通推广身份')
      const amount = readCents(body.amount)
      if (!amount) throw new Refusal('提现金额必须大于 0')
      if (amount > cents(promoter.available_amount)) throw new Refusal('提现金额不能超过可提现收益')
      if (body.withdraw_type === 'WECHAT' && !(body.account_no?.trim() && body.account_name?.trim())) {
        throw new Refusal('请填写收款账号与收款人姓名')
      }
      promoter.available_amount = yuan(cents(promoter.available_amount) - amount)
      promoter.frozen_amount = yuan(cents(promoter.frozen_amount) + amount)
    },
  )
}
