import type { SmsAccount, SmsSendRecord } from '../../api/sms'
import { dateTime } from '../../common/values/time'

type Figure = { value: string; unit?: string }

/**
 * Whether an SMS package was bought, but sending isn't billed yet. For a site that has bought nothing, `subscription`
 * may be an empty list.
 */
export const isBillingPending = ({ subscription, billing_enabled }: Partial<SmsAccount> = {}) =>
  Boolean(Array.isArray(subscription) ? subscription.length : subscription) && billing_enabled !== true

/** The figures as the panel shows them; all of them are "—" until the account is known. */
export function smsFigures(account: SmsAccount | undefined) {
  const none = isBillingPending(account) ? '待启用' : '未开通'
  const figure = (value: unknown, absent: string, unit?: string, sign = ''): Figure => {
    if (!account) return { value: '—' }
    return value == null ? { value: absent } : { value: `${sign}${String(value)}`, unit }
  }
  const times = (value: number | undefined): Figure => ({ value: String(value ?? '—'), unit: '次' })
  return {
    cards: {
      剩余赠送额度: figure(account?.remaining_quantity, none, '条'),
      本月通道受理: times(account?.month_accepted),
      本月通道失败: times(account?.month_failed),
      服务账户可用余额: figure(account?.service_account?.available_balance, '未开通', undefined, '¥ '),
    },
    overview: {
      年度赠送: figure(account?.included_quantity, '未开通', '条'),
      已结算用量: figure(account?.used_quantity, none, '条'),
      待结算短信: times(account?.pending_count),
      本周期超额费用: figure(account?.billable_amount, none, undefined, '¥ '),
      超额短信单价: figure(account?.unit_price, '未开通', '/ 条', '¥ '),
    },
  }
}

export const sendStates: Record<string, string> = { sending: '发送中', success: '成功', fail: '失败' }

export function sentAt({ send_time, create_time }: SmsSendRecord): string {
  const time = send_time || create_time
  return /^\d{4}-/.test(String(time)) ? String(time) : dateTime(Number(time))
}

export const typeOf = ({ name, key, sms_type }: SmsSendRecord) => name || key || sms_type || '—'
