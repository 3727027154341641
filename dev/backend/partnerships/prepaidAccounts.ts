import type {
  FactoryAccountChangeType,
  FactoryAccountLog,
  FactoryAccountRecharge,
} from '../../../renderer/api/factoryAccounts'
import { sum, yuan } from '../money'
import type { Partnership } from './partnerships'

/** What a store has paid to its factory in advance. Balances and totals are read from what has moved. */
export interface PrepaidAccount {
  id: number
  /** 1 normal, 2 frozen, 0 disabled. */
  status: number
  moves: Move[]
  recharges: FactoryAccountRecharge[]
}

interface Move extends Pick<FactoryAccountLog, 'biz_no' | 'create_time' | 'remark'> {
  type: FactoryAccountChangeType
  /** In cents; negative for money that goes out. */
  change: number
}

/** The account's log, the oldest entry first, with the balance before and after each. */
export function bookOf({ id, moves }: PrepaidAccount): FactoryAccountLog[] {
  let balance = 0
  return moves
    .toSorted((one, other) => one.create_time - other.create_time)
    .map(({ type, change, ...move }, at) => {
      const before = balance
      balance += change
      return {
        id: id * 100_000 + at + 1,
        change_type: type,
        change_amount: yuan(change),
        before_balance: yuan(before),
        after_balance: yuan(balance),
        ...move,
      }
    })
}

export const available = ({ moves }: PrepaidAccount) => sum(moves.map(({ change }) => change))

export function figuresOf(account: PrepaidAccount) {
  const total = (wanted: FactoryAccountChangeType) =>
    sum(account.moves.filter(({ type }) => type === wanted).map(({ change }) => change))
  const balance = yuan(available(account))
  return {
    balance,
    frozen_balance: '0.00',
    available_balance: balance,
    total_recharge: yuan(total('RECHARGE')),
    total_consume: yuan(0 - total('CONSUME')),
    total_refund: yuan(total('REFUND')),
  }
}

interface Recharge extends Pick<FactoryAccountRecharge, 'recharge_no' | 'transaction_no' | 'remark'> {
  /** In cents. */
  amount: number
}

export function bookRecharge({ moves, recharges }: PrepaidAccount, { amount, ...recharge }: Recharge, now: number) {
  const create_time = Math.floor(now)
  recharges.push({ ...recharge, amount: yuan(amount), pay_type: '线下转账', pay_status: 'SUCCESS', create_time })
  moves.push({ type: 'RECHARGE', change: amount, biz_no: recharge.recharge_no, remark: recharge.remark, create_time })
}

export interface Charge {
  item_code: string
  service_name: string
  /** In cents. */
  price: number
}

/** Charges a garment's price once. Returns the reason if it can't be charged, and then the garment isn't washed. */
export function charge({ account }: Partnership, { item_code, service_name, price }: Charge, now: number): string {
  if (account.moves.some(({ type, biz_no }) => type === 'CONSUME' && biz_no === item_code)) return ''
  if (account.status !== 1) return '门店预付账户已冻结或停用'
  if (available(account) < price) return '门店预付余额不足'
  bookCharge(account, { item_code, service_name, price }, now)
  return ''
}

export function bookCharge({ moves }: PrepaidAccount, { item_code, service_name, price }: Charge, now: number): void {
  moves.push({
    type: 'CONSUME',
    change: -price,
    biz_no: item_code,
    remark: `${service_name}加工费`,
    create_time: Math.floor(now),
  })
}
