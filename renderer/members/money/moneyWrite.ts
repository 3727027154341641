import type { MoneyWrite } from '../../api/members'
import { moneyCents } from '../../common/values/money'
import { requestNumber } from '../../common/deeds/requestNumber'

/** What each registration of member money begins with, when its dialog opens. */
export const moneyWrite = (storeId: number): MoneyWrite => ({
  store_id: storeId,
  confirmed: false,
  request_id: requestNumber(),
})

/** An amount above zero as clerks write it: without leading zeros, with at most two decimals. */
export function isAmount(text: string, wholeDigits: number): boolean {
  const [whole = ''] = text.split('.')
  return /^(0|[1-9]\d*)(\.\d{1,2})?$/.test(text) && whole.length <= wholeDigits && moneyCents(text) > 0
}
