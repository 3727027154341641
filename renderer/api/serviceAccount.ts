import { get, getPage, post } from '../core/client'

/** The site's prepaid account with the platform, from which text messages are paid. Amounts are yuan texts. */
export interface ServiceAccountOverview {
  /** Missing until the first recharge. */
  account?: {
    /** 0: stopped; 1: in use; 2: frozen. */
    status: number
    available_balance: string
    balance: string
    frozen_balance: string
    /** Held back for messages that aren't settled yet. */
    reserved_amount: string
    total_recharge: string
  } | null
  /** By kind; missing: nothing was spent. */
  month_expenses?: Record<string, string | null>
  pending_recharge: ServiceAccountRecharge | null
  /** The user may recharge. */
  can_manage: boolean
  message?: string
}

export interface ServiceAccountRecharge {
  id: number
  recharge_no: string
  amount: string
  /** Empty until a payment code was made. */
  pay_type: string
  /** "SUCCESS" and "CLOSED" are the ends; anything else is open. */
  pay_status: string
}

export interface PaymentCodeReply {
  code_url?: string
  qr_code?: string
}

export interface ServiceAccountLedgerEntry {
  id: number
  create_time: number
  /** "RECHARGE": money in. */
  change_type: string
  biz_type: string
  remark: string
  biz_no: string
  change_amount: string
  after_balance: string
}

export const getAccountOverview = () => get<ServiceAccountOverview>('laundry/service_account')
export const getAccountLogs = (page = 1, limit = 10) =>
  getPage<ServiceAccountLedgerEntry>('laundry/service_account/logs', { page, limit })
export const createRecharge = (amount: string) =>
  post<ServiceAccountRecharge>('laundry/service_account/recharge', { amount })
export const getRecharge = (id: number) => get<ServiceAccountRecharge>(`laundry/service_account/recharge/${id}`)
export const payRecharge = (id: number) =>
  post<PaymentCodeReply>(`laundry/service_account/recharge/${id}/pay`, { type: 'wechatpay' })
export const closeRecharge = (id: number) => post(`laundry/service_account/recharge/${id}/close`)
