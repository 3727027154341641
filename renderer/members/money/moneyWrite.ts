import type { MoneyWrite } from '../../api/members'
import { moneyCents } from '../../common/values/money'
import { requestNumber } from '../../common/deeds/requestNumber'

/**
 * The fields that every registration of a member's money has. They are made when its dialog opens, so that all its
 * tries carry the same `request_id`.
 */
export const moneyWrite = (storeId: number): MoneyWrite => ({
  store_id: storeId,
  confirmed: false,
  request_id: requestNumber(),
})

/** Whether the text is an amount above zero, without needless zeros in front and with at most two decimals. */
export function isAmount(text: string, wholeDigits: number): boolean {
  const [whole = ''] = text.split('.')
  return /^(0|[1-9]\d*)(\.\d{1,2})?$/.test(text) && whole.length <= wholeDigits && moneyCents(text) > 0
}
