import { ElMessage } from 'element-plus'
import { computed, reactive, watch } from 'vue'
import { adjustMemberBalance, type Member, type MemberBalanceAdjustment } from '../../api/members'
import { formatCents, moneyCents, signedCents, yuan } from '../../common/values/money'
import { useMoneyRegistration } from '../../common/deeds/useMoneyRegistration'
import { useAuthStore } from '../../core/useAuthStore'
import { memberLine } from '../memberTexts'
import { isAmount, moneyWrite } from './moneyWrite'

type Adjusted = Awaited<ReturnType<typeof adjustMemberBalance>>

interface AdjustmentOptions {
  /** Answers with the newest record: the balance may change while the dialog is open. */
  member: () => Member
  storeId: number
  adjusted: (balance: string) => void
}

/** Corrects a member's balance by hand. Made anew for each opening of the dialog. */
export function useBalanceAdjustment({ member, storeId, adjusted }: AdjustmentOptions) {
  const { member_id } = member()
  const auth = useAuthStore()
  const { form, mayBeBooked, register } = useMoneyRegistration<MemberBalanceAdjustment, Adjusted>({
    form: {
      ...moneyWrite(storeId),
      direction: 'DEDUCT',
      amount: '',
      reason_code: 'BUSINESS_CORRECTION',
      memo: '',
    },
    send: adjustment => adjustMemberBalance(member_id, adjustment),
    done: (answer, _, subject) => {
      const deed = answer.direction === 'DEDUCT' ? '扣减' : '增加'
      ElMessage.success(`${subject}${deed}余额 ¥ ${yuan(answer.change_amount)} 成功`)
      // The dialog can still be seen while it closes. With the amount it would show the new balance changed once more.
      form.amount = ''
      adjusted(answer.after_balance)
    },
    failure: '会员余额调整失败',
    whose: memberLine(member()),
    id: member_id,
    doubt: '余额可能已调整',
  })

  /** The balance after the adjustment, in cents; null while the amount isn't valid. */
  const after = computed(() => {
    if (!isAmount(form.amount, 8)) return null
    const change = moneyCents(form.amount)
    return signedCents(member().balance) + (form.direction === 'DEDUCT' ? -change : change)
  })
  const isShort = computed(() => after.value !== null && after.value < 0)

  watch(
    () => [form.direction, form.amount, form.reason_code, form.memo],
    () => (form.confirmed = false),
  )

  function complaint() {
    if (form.store_id !== auth.currentStoreId) return { text: '当前门店已变更，请重新打开余额调整窗口' }
    if (after.value === null) {
      return { field: 'amount', text: '请输入大于零、最多八位整数和两位小数的调整金额' }
    }
    if (isShort.value) return { field: 'amount', text: '扣减金额不能大于当前会员余额' }
    if (form.memo.length < 2) return { field: 'memo', text: '调整说明至少填写 2 个字符' }
    if (!form.confirmed) return { text: '请先确认本次会员余额调整' }
  }

  return reactive({
    form,
    mayBeBooked,
    afterText: computed(() => after.value !== null && formatCents(after.value)),
    isShort,
    complaint,
    register,
  })
}
