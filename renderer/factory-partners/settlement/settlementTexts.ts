import type { FactoryAccountChangeType, FactoryAccountLog, FactoryPrepaidAccount } from '../../api/factoryAccounts'
import { groupedYuan, sumAmounts } from '../../common/values/money'
import { dateTime } from '../../common/values/time'

export const money = (amount: string) => `¥ ${groupedYuan(amount)}`
export const time = (seconds: number) => dateTime(seconds, 'china')

export const total = (
  accounts: readonly FactoryPrepaidAccount[],
  field: 'balance' | 'total_consume' | 'total_refund',
): string => groupedYuan(sumAmounts(accounts.map(account => account[field])))

export const accountStatuses = [
  { status: 1, label: '正常', tone: 'good' },
  { status: 2, label: '冻结', tone: 'attention' },
  { status: 0, label: '停用', tone: 'danger' },
] as const
const statusOf = (status: number) => accountStatuses.find(one => one.status === status)
export const statusName = ({ status, status_name }: FactoryPrepaidAccount) =>
  status_name || (statusOf(status)?.label ?? '未知')
export const statusTone = ({ status }: FactoryPrepaidAccount) => statusOf(status)?.tone ?? 'quiet'
export const codeOf = ({ partner_code }: FactoryPrepaidAccount) => partner_code || '未编号'

const changes: Record<FactoryAccountChangeType, string> = {
  CONSUME: '加工扣费',
  RECHARGE: '充值',
  REFUND: '加工退款',
  ADJUST: '后台调整',
  FREEZE: '冻结',
  UNFREEZE: '解冻',
}
export const changeName = (type: FactoryAccountChangeType) => changes[type] ?? type
export const changeChoices = (['CONSUME', 'RECHARGE', 'REFUND', 'ADJUST'] as const).map(value => ({
  value,
  label: changes[value],
}))

/** The sign stands before the ¥. */
export const changeText = (amount: string) =>
  amount.startsWith('-') ? `-${money(amount.slice(1))}` : `+${money(amount)}`

const recharges: Partial<Record<string, string>> = {
  PENDING: '待支付',
  SUCCESS: '已到账',
  CLOSED: '已关闭',
  REFUNDED: '已退款',
}
export const rechargeStatus = (status: string) => recharges[status] ?? status

export const accountRows = (accounts: readonly FactoryPrepaidAccount[]) => [
  ['合作编号', '门店', '当前余额', '累计充值', '累计扣费', '累计退款', '账户状态', '更新时间'],
  ...accounts.map(account => [
    codeOf(account),
    account.client_store_name,
    account.balance,
    account.total_recharge,
    account.total_consume,
    account.total_refund,
    statusName(account),
    time(account.update_time),
  ]),
]

export const logRows = (logs: readonly FactoryAccountLog[]) => [
  ['流水号', '业务编号', '变动类型', '变动金额', '变动前余额', '变动后余额', '发生时间', '备注'],
  ...logs.map(log => [
    log.id,
    log.biz_no,
    changeName(log.change_type),
    log.change_amount,
    log.before_balance,
    log.after_balance,
    time(log.create_time),
    log.remark,
  ]),
]
