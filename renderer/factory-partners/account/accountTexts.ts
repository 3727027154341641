import { groupedYuan } from '../../common/values/money'
import { dateTime } from '../../common/values/time'

const typeNames: Partial<Record<string, string>> = {
  RECHARGE: '充值',
  CONSUME: '加工扣费',
  REFUND: '加工退款',
  ADJUST: '调整',
}

/** Stores and factories are shown times, kinds and amounts of an account differently. */
export interface AccountWords {
  time: (seconds: number) => string
  type: (code: string) => string
  amount: (yuan: string) => string
}

/** How an account is shown to the factory. */
export const factoryWords: AccountWords = {
  time: (seconds: number) => dateTime(seconds, 'china'),
  type: (code: string) => typeNames[code] ?? code,
  amount: groupedYuan,
}

/** At least one yuan, with up to ten digits and two decimals. */
export const isRechargeAmount = (text: string) => /^\d{1,10}(\.\d{1,2})?$/.test(text) && Number(text) >= 1
