import { get, getPage, post } from '../core/client'

// What a store has paid to a factory in advance. Amounts are yuan, times are Unix seconds.

export interface FactoryPrepaidAccount {
  id: number
  partner_code: string
  factory_name: string
  factory_code: string
  client_store_name: string
  client_store_code: string
  balance: string
  frozen_balance: string
  available_balance: string
  /** 0: no warning. */
  balance_warning_amount: string
  total_recharge: string
  total_consume: string
  total_refund: string
  /** 1 normal, 2 frozen, 0 disabled. */
  status: number
  status_name: string
  update_time: number
}

export type FactoryAccountChangeType = 'RECHARGE' | 'CONSUME' | 'REFUND' | 'ADJUST' | 'FREEZE' | 'UNFREEZE'

export interface FactoryAccountLog {
  id: number
  biz_no: string
  change_type: FactoryAccountChangeType
  /** Below zero: money that went out. */
  change_amount: string
  before_balance: string
  after_balance: string
  create_time: number
  remark: string
}

export interface FactoryAccountRecharge {
  recharge_no: string
  amount: string
  pay_type: string
  pay_status: string
  transaction_no: string
  remark: string
  create_time: number
}

/** Money that the store has paid outside of the system. */
export interface FactoryManualRecharge {
  amount: string
  transaction_no: string
  remark: string
  /** Sent again with the same number, a payment is booked only once. */
  request_no: string
}

interface Page {
  page: number
  limit: number
}

/** The accounts of one store, or of all stores that a factory washes for. */
export type FactoryAccountQuery = Page &
  (
    | { side: 'client'; client_store_id: number }
    | {
        side: 'factory'
        factory_id: number
        keyword: string
        /** -1: all. */
        status: number
      }
  )

export interface FactoryAccountLogQuery extends Page {
  /** Missing or empty: all. */
  change_type?: FactoryAccountChangeType | ''
}

export const getFactoryAccounts = (query: FactoryAccountQuery) =>
  getPage<FactoryPrepaidAccount>('laundry/factory/account', query)
export const getFactoryAccount = (accountId: number) =>
  get<FactoryPrepaidAccount>(`laundry/factory/account/${accountId}`)
export const getFactoryAccountLogs = (accountId: number, query: FactoryAccountLogQuery) =>
  getPage<FactoryAccountLog>(`laundry/factory/account/${accountId}/log`, query)
export const getFactoryRecharges = (accountId: number, query: Page) =>
  getPage<FactoryAccountRecharge>(`laundry/factory/account/${accountId}/recharge`, query)
export const manualFactoryRecharge = (accountId: number, recharge: FactoryManualRecharge) =>
  post(`laundry/factory/account/${accountId}/manual-recharge`, recharge)
