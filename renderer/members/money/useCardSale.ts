import { ElMessage } from 'element-plus'
import { computed, reactive, watch } from 'vue'
import {
  activateMemberCard,
  getMemberCardOptions,
  type Member,
  type MemberCardActivation,
  type MemberCardOption,
} from '../../api/members'
import { formatCents, moneyCents } from '../../common/values/money'
import { useLoaded } from '../../common/useLoaded'
import { useMoneyRegistration } from '../../common/deeds/useMoneyRegistration'
import { useAuthStore } from '../../core/useAuthStore'
import { memberDay, memberLine } from '../memberTexts'
import { moneyWrite } from './moneyWrite'

export const validityText = (card: MemberCardOption): string => {
  if (card.valid_type === 'AFTER_RECEIVE') return `领取后 ${card.valid_days || 0} 天有效`
  if (card.valid_type !== 'FIXED_RANGE') return '随活动周期有效'
  return `${memberDay(card.valid_start_time)} 至 ${memberDay(card.valid_end_time)}`
}

/** Registers the sale of a card for which the store has taken the money. Made anew for each opening of the dialog. */
export function useCardSale(member: Member, storeId: number, sold: () => void) {
  const { member_id } = member
  const auth = useAuthStore()
  const options = useLoaded(() => getMemberCardOptions(member_id, storeId), '可售卡项加载失败')

  const { form, mayBeBooked, register } = useMoneyRegistration<MemberCardActivation, unknown>({
    form: {
      ...moneyWrite(storeId),
      activity_id: 0,
      purchase_quantity: 1,
      pay_type: 'CASH',
      transaction_no: '',
      remark: '',
    },
    send: sale => activateMemberCard(member_id, sale),
    done: sold,
    failure: '卡项开通失败',
    whose: memberLine(member),
    id: member_id,
    doubt: '卡项可能已开通',
  })

  const chosen = computed(() => options.data?.find(({ activity_id }) => activity_id === form.activity_id))
  const due = computed(() => formatCents(moneyCents(chosen.value?.purchase_price) * (form.purchase_quantity || 0)))

  async function loadOptions(): Promise<void> {
    await options.load()
    if (options.failure) ElMessage.error(options.failure)
    form.activity_id ||= options.data?.[0]?.activity_id ?? 0
  }
  void loadOptions()
  watch(
    () => form.activity_id,
    () => (form.purchase_quantity = 1),
  )
  watch(
    () => [form.activity_id, form.purchase_quantity, form.pay_type],
    () => (form.confirmed = false),
  )

  function complaint() {
    const most = chosen.value?.max_purchase_quantity ?? 0
    if (form.store_id !== auth.currentStoreId) return { text: '当前门店已变更，请重新打开卡项窗口' }
    if (!(form.purchase_quantity >= 1 && form.purchase_quantity <= most)) {
      return { field: 'quantity', text: `本次最多可购买 ${most} 份` }
    }
    if (!form.confirmed) return { text: '请先确认门店已实际收到款项' }
  }

  return reactive({ options, loadOptions, form, mayBeBooked, chosen, due, complaint, register })
}
