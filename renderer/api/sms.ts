import { get, getPage, put } from '../core/client'
import type { ServiceAccountOverview } from './serviceAccount'

type Optional<T> = T | null | undefined

/**
 * Quotas count billed units, of which a long message takes several. Fields that don't apply to the site are missing.
 */
export interface SmsAccount {
  remaining_quantity?: Optional<number>
  month_accepted: number
  month_failed: number
  service_account?: Optional<Pick<NonNullable<ServiceAccountOverview['account']>, 'available_balance'>>
  included_quantity?: Optional<number>
  used_quantity?: Optional<number>
  pending_count: number
  billable_amount?: Optional<string>
  unit_price?: Optional<string>
  subscription?: unknown
  billing_enabled: boolean
  message?: string
}

export interface SmsNotificationSettings {
  /** Customers get a message when their order is paid. */
  consumption: boolean
  /** Customers get a message when their order can be fetched. */
  pickup: boolean
  can_edit: boolean
}

export interface SmsSendRecord {
  id: number
  send_time: number | string
  create_time: number | string
  mobile: string
  /** The first of these three that isn't empty tells what the message was about. */
  name?: string
  key?: string
  sms_type?: string
  /** The provider that sent it. */
  sms_type_name?: string
  status: 'sending' | 'success' | 'fail'
}

export const getSmsAccount = () => get<SmsAccount>('laundry/sms/account')
export const getNotificationSettings = () => get<SmsNotificationSettings>('laundry/sms/notifications')
export const saveNotificationSettings = ({ consumption, pickup }: Omit<SmsNotificationSettings, 'can_edit'>) =>
  put('laundry/sms/notifications', { consumption, pickup })
export const getSmsLogs = (page: number, limit: number, mobile = '', createTime: readonly string[] = []) =>
  getPage<SmsSendRecord>('notice/sms/log', {
    page,
    limit,
    mobile: mobile || undefined,
    create_time: createTime.length === 2 ? createTime : undefined,
  })
