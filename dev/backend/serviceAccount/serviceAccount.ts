import type {
  PaymentCodeReply,
  ServiceAccountLedgerEntry,
  ServiceAccountOverview,
  ServiceAccountRecharge,
} from '../../../renderer/api/serviceAccount'
import type { Account } from '../accounts/accounts'
import { startOfDay } from '../days'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { cents, readCents, sum, yuan } from '../money'
import { paymentCode } from '../platform/paymentChannel'
import type { State } from '../state'

declare module '../state' {
  interface State {
    /** The account of each site that has ever recharged. All figures are computed from its ledger. */
    serviceAccounts: Map<number, ServiceAccount>
    serviceRecharges: BookedRecharge[]
  }
}

/** What a site has paid the platform in advance, for messages and orders beyond its quota. */
export interface ServiceAccount {
  /** 0: stopped; 1: in use; 2: frozen. */
  status: number
  ledger: Movement[]
}

interface Movement extends Pick<ServiceAccountLedgerEntry, 'create_time' | 'biz_type' | 'remark' | 'biz_no'> {
  /** In cents; negative for expenses. */
  change: number
}

interface BookedRecharge extends ServiceAccountRecharge {
  site_id: number
}

const day = 86_400

export function seedServiceAccounts(state: State): void {
  const now = startOfDay(Date.now() / 1000) + 10 * 3600
  const past = (): ServiceAccount => ({
    status: 1,
    ledger: [
      { create_time: now - 150 * day, biz_type: 'SERVICE_RECHARGE', remark: '', biz_no: 'FW0001', change: 50_000 },
      ...Array.from({ length: 24 }, (_, at) => ({
        create_time: now - (140 - at * 5) * day,
        biz_type: at % 6 ? 'SMS_OVERAGE' : 'ORDER_OVERAGE',
        remark: at % 6 ? `短信超额 ${20 + at} 条` : '',
        biz_no: `JS${String(at + 1).padStart(6, '0')}`,
        change: at % 6 ? -(20 + at) * 5 : -200,
      })),
      { create_time: now - 15 * day, biz_type: 'SERVICE_RECHARGE', remark: '', biz_no: 'FW0002', change: 20_000 },
    ],
  })
  state.serviceAccounts = new Map([
    [102, past()],
    [103, past()],
  ])
  state.serviceRecharges = []
}

const balanceOf = ({ ledger }: ServiceAccount) => sum(ledger.map(({ change }) => change))

/** Charges the account. Returns false if it has too little money or isn't in use, and then the message isn't sent. */
export function charge(state: State, siteId: number, amount: number, entry: Omit<Movement, 'change'>): boolean {
  const account = state.serviceAccounts.get(siteId)
  if (account?.status !== 1 || balanceOf(account) < amount) return false
  account.ledger.push({ ...entry, change: -amount })
  return true
}

export function accountFigures(state: State, siteId: number): ServiceAccountOverview['account'] {
  const account = state.serviceAccounts.get(siteId)
  if (!account) return null
  const balance = yuan(balanceOf(account))
  const recharged = account.ledger.filter(({ biz_type }) => biz_type === 'SERVICE_RECHARGE')
  return {
    status: account.status,
    available_balance: balance,
    balance,
    frozen_balance: '0.00',
    reserved_amount: '0.00',
    total_recharge: yuan(sum(recharged.map(({ change }) => change))),
  }
}

/** The expenses of this month, in the time of China. */
function monthExpenses(account: ServiceAccount | undefined): Record<string, string> {
  const monthOf = (seconds: number) =>
    new Date(seconds * 1000).toLocaleDateString('sv-SE', { timeZone: 'Asia/Shanghai' }).slice(0, 7)
  const spent: Record<string, number> = {}
  for (const { create_time, biz_type, change } of account?.ledger ?? []) {
    if (change < 0 && monthOf(create_time) === monthOf(Date.now() / 1000)) {
      spent[biz_type] = (spent[biz_type] ?? 0) - change
    }
  }
  return Object.fromEntries(Object.entries(spent).map(([kind, amount]) => [kind, yuan(amount)]))
}

const isOpen = ({ pay_status }: BookedRecharge) => pay_status !== 'SUCCESS' && pay_status !== 'CLOSED'

export function serviceAccountRoutes({ admin }: Routes, state: State) {
  const openOrder = ({ site_id }: Account) =>
    state.serviceRecharges.find(recharge => recharge.site_id === site_id && isOpen(recharge)) ?? null
  const rechargeOf = ({ site_id }: Account, id: number) => {
    const recharge = state.serviceRecharges.find(recharge => recharge.site_id === site_id && recharge.id === id)
    if (!recharge) throw new Refusal('充值单不存在')
    return recharge
  }
  const assertManages = ({ is_admin }: Account) => {
    if (!is_admin) throw new Refusal('仅站点负责人可以管理服务账户', 403)
  }
  const overview = 'laundry_saas_wallet_overview'

  admin.get('laundry/service_account', overview, ({ account }): ServiceAccountOverview => {
    return {
      account: accountFigures(state, account.site_id),
      month_expenses: monthExpenses(state.serviceAccounts.get(account.site_id)),
      pending_recharge: openOrder(account),
      can_manage: account.is_admin === 1,
    }
  })
  admin.get('laundry/service_account/logs', 'laundry_saas_wallet_logs', ({ account, query }) => {
    let balance = 0
    const entries = (state.serviceAccounts.get(account.site_id)?.ledger ?? []).map(
      ({ change, ...entry }, at): ServiceAccountLedgerEntry => {
        balance += change
        return {
          ...entry,
          id: at + 1,
          change_type: change > 0 ? 'RECHARGE' : 'CONSUME',
          change_amount: yuan(change),
          after_balance: yuan(balance),
        }
      },
    )
    return pageOf(entries.reverse(), query)
  })
  admin.post('laundry/service_account/recharge', overview, ({ account, body }: Call<{ amount: string }>) => {
    assertManages(account)
    const amount = readCents(body.amount)
    if (!amount || amount < 10_000) throw new Refusal('单笔充值最低 100 元，最多两位小数')
    if (openOrder(account)) throw new Refusal('已有未完成的充值单，请先支付或关闭', 409)
    const status = state.serviceAccounts.get(account.site_id)?.status ?? 1
    if (status !== 1) throw new Refusal('服务账户已停用或冻结，暂不能充值')
    const id = state.serviceRecharges.length + 1
    const recharge_no = `FW${String(id + 1000).padStart(8, '0')}`
    const recharge = {
      id,
      site_id: account.site_id,
      recharge_no,
      amount: yuan(amount),
      pay_type: '',
      pay_status: 'WAIT',
    }
    state.serviceRecharges.push(recharge)
    return recharge
  })
  admin.get('laundry/service_account/recharge/:id', overview, ({ account, id }) => rechargeOf(account, id))
  admin.post('laundry/service_account/recharge/:id/pay', overview, ({ account, id }): PaymentCodeReply => {
    assertManages(account)
    const recharge = rechargeOf(account, id)
    if (!isOpen(recharge)) throw new Refusal('充值单已结束')
    if (recharge.pay_type) throw new Refusal('支付已发起，请勿重复获取支付码', 409)
    recharge.pay_type = 'wechatpay'
    return { code_url: paymentCode(state, () => isOpen(recharge) && credit(state, recharge)) }
  })
  admin.post('laundry/service_account/recharge/:id/close', overview, ({ account, id }) => {
    assertManages(account)
    const recharge = rechargeOf(account, id)
    if (recharge.pay_status === 'SUCCESS') throw new Refusal('充值单已支付并入账，无需关闭')
    recharge.pay_status = 'CLOSED'
  })
}

function credit(state: State, recharge: BookedRecharge): void {
  recharge.pay_status = 'SUCCESS'
  const account = state.serviceAccounts.get(recharge.site_id) ?? { status: 1, ledger: [] }
  state.serviceAccounts.set(recharge.site_id, account)
  account.ledger.push({
    create_time: Math.floor(Date.now() / 1000),
    biz_type: 'SERVICE_RECHARGE',
    remark: '微信支付充值',
    biz_no: recharge.recharge_no,
    change: cents(recharge.amount),
  })
}
