import { ElMessage } from 'element-plus'
import { computed, reactive } from 'vue'
import {
  getMemberRechargeOptions,
  recordMemberRecharge,
  type Member,
  type MemberRechargeRequest,
} from '../../api/members'
import { moneyCents, yuan } from '../../common/values/money'
import { useLoaded } from '../../common/useLoaded'
import { useMoneyRegistration } from '../../common/deeds/useMoneyRegistration'
import { useAuthStore } from '../../core/useAuthStore'
import { memberLine } from '../memberTexts'
import { isAmount, moneyWrite } from './moneyWrite'

/** The `tier_id` of a recharge whose amount the clerk types. It brings no gift. */
export const customTier = 0

interface RechargeOptions {
  member: Member
  /** The store that takes the money. If it isn't the same when the clerk saves, the dialog has to be opened again. */
  storeId: () => number | undefined
  succeeded: () => void
}

/** Registers money that the store has taken for a member's balance. Made anew for each opening of the dialog. */
export function useMemberRecharge({ member, storeId, succeeded }: RechargeOptions) {
  const { member_id } = member
  const auth = useAuthStore()
  const opening = moneyWrite(storeId() ?? 0)

  const tiers = useLoaded(() => getMemberRechargeOptions(member_id, opening.store_id), '充值档位加载失败')
  void tiers.load().then(() => tiers.failure && ElMessage.error(tiers.failure))

  const { form, mayBeBooked, register } = useMoneyRegistration<MemberRechargeRequest, unknown>({
    form: { ...opening, amount: '', pay_type: 'CASH', transaction_no: '', remark: '', tier_id: customTier },
    send: recharge => recordMemberRecharge(member_id, recharge),
    done: (_, { amount, tier_id }, subject) => {
      const gift = tierOf(tier_id)?.gift_balance
      ElMessage.success(
        moneyCents(gift) > 0
          ? `${subject}充值登记成功，本金 ¥${yuan(amount)}、赠送 ¥${yuan(gift)} 已到账`
          : `${subject}充值登记成功，会员余额已增加 ¥ ${yuan(amount)}`,
      )
      succeeded()
    },
    failure: '会员充值登记失败',
    whose: memberLine(member),
    id: member_id,
    doubt: '充值可能已入账',
  })

  const tierOf = (id: number) => tiers.data?.find(({ tier_id }) => tier_id === id)
  const tier = computed(() => tierOf(form.tier_id))

  function selectTier(id: number): void {
    // Pressing the chosen tier again keeps what was typed and ticked.
    if (id === form.tier_id) return
    form.tier_id = id
    form.amount = String(tier.value?.recharge_amount ?? '')
    form.confirmed = false
  }

  function complaint() {
    if (form.store_id !== storeId() || form.store_id !== auth.currentStoreId) {
      return { text: '当前门店已变更，请重新打开充值窗口' }
    }
    if (!isAmount(form.amount, 10)) return { field: 'amount', text: '请输入大于零且最多两位小数的充值金额' }
    if (!form.confirmed) return { text: '请先确认门店已实际收到款项' }
  }

  return reactive({ tiers, tier, form, mayBeBooked, selectTier, complaint, register })
}

export type MemberRecharging = ReturnType<typeof useMemberRecharge>
