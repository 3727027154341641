import type { PayType } from '../api/orders'
import { moneyCents, sumCents } from '../common/values/money'
import type { PaymentEntry } from '../common/deeds/paymentRegistration'

export type PaymentMethod = Extract<PayType, 'WECHAT' | 'ALIPAY' | 'CASH' | 'BALANCE'>
export type PaymentMode = 'full' | 'partial' | 'combination'

/** In the order of the drawer's buttons. */
export const paymentMethods: PaymentMethod[] = ['WECHAT', 'ALIPAY', 'CASH', 'BALANCE']

export const paymentMethodHints: Record<PaymentMethod, string> = {
  WECHAT: '确认门店微信收款码已到账后，只在软件登记',
  ALIPAY: '确认门店支付宝收款码已到账后，只在软件登记',
  CASH: '请核对实际收取的现金金额',
  BALANCE: '将从当前会员余额中实际扣减',
}

export const paymentKeys = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '0', '00', '.']

const highestAmountCents = 999_999_999

/** The amount after a key of the keypad, or null when the key has no place there. */
export function amountAfterKey(text: string, key: string): string | null {
  const [whole = '', decimals] = text.split('.')
  if (key === '.') return decimals === undefined ? `${text || '0'}.` : null
  if (decimals !== undefined) return decimals.length + key.length > 2 ? null : text + key
  const longer = (whole + key).replace(/^0+(?=\d)/, '')
  return moneyCents(longer) > highestAmountCents ? null : longer
}

/** Why these payments can't be registered; empty when they can. `balanceCents` is null without a member. */
export function paymentsRefusal(
  payments: readonly PaymentEntry[],
  dueCents: number,
  balanceCents: number | null,
): string {
  if (payments.length < 1 || payments.length > 10) return '请添加 1 至 10 笔收款记录'
  const amounts = payments.map(({ amount }) => moneyCents(amount))
  if (amounts.some(cents => cents <= 0) || sumCents(amounts) > dueCents) {
    return '收款金额须大于零，且不能超过扣除权益预付后的待收金额'
  }
  if (balanceLegsCents(payments) > (balanceCents ?? 0)) return '会员余额不足，请调整组合金额或更换收款方式'
  return ''
}

export const balanceLegsCents = (payments: readonly PaymentEntry[]) =>
  sumCents(payments.filter(({ pay_type }) => pay_type === 'BALANCE').map(({ amount }) => moneyCents(amount)))
