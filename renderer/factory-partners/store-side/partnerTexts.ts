import type { FactoryPrepaidAccount } from '../../api/factoryAccounts'
import type { FactoryPartnershipStatus } from '../../api/partnerships'
import { yuan } from '../../common/values/money'
import { dateTime } from '../../common/values/time'
import type { AccountWords } from '../account/accountTexts'

export const statuses: Record<FactoryPartnershipStatus, { label: string; tone: 'good' | 'attention' | 'quiet' }> = {
  ACTIVE: { label: '合作中', tone: 'good' },
  PENDING: { label: '待生效', tone: 'attention' },
  EXPIRED: { label: '已到期', tone: 'attention' },
  DISABLED: { label: '已停用', tone: 'quiet' },
}

const typeNames: Partial<Record<string, string>> = {
  RECHARGE: '充值',
  CONSUME: '加工扣费',
  REFUND: '退回',
  ADJUST: '调整',
}

/** How an account is shown to the store. */
export const storeWords: AccountWords = {
  time: (seconds: number) => dateTime(seconds),
  type: (code: string) => typeNames[code] ?? (code || '—'),
  amount: yuan,
}

/** Whether a store should recharge. A warning amount of 0 means no warning, and an account out of use needs none. */
export const needsRecharge = ({ status, balance_warning_amount, available_balance }: FactoryPrepaidAccount) =>
  status === 1 && Number(balance_warning_amount) > 0 && Number(available_balance) <= Number(balance_warning_amount)
