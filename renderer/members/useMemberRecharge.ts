import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef, watch, type Ref } from 'vue'
import {
  getMemberRechargeOptions,
  recordMemberRecharge,
  type Member,
  type MemberRechargeRequest,
  type MemberRechargeTier,
  type OfflinePayType,
} from '../api/members'
import { errorText } from '../common/errorText'
import { moneyCents, yuan } from '../common/money'
import { requestNumber } from '../common/requestNumber'
import { useLatest } from '../common/useLatest'
import { ApiError } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'

/** Stands for an amount of the customer's own, which brings no gift. */
export const customTier = 0

const isAmount = (text: string) => /^(0|[1-9]\d{0,9})(\.\d{1,2})?$/.test(text) && moneyCents(text) > 0

const blankRecharge = (storeId: number): MemberRechargeRequest => ({
  store_id: storeId,
  amount: '',
  pay_type: 'CASH',
  transaction_no: '',
  remark: '',
  confirmed: false,
  request_id: requestNumber(),
  tier_id: customTier,
})

interface RechargeOptions {
  isOpen: Ref<boolean>
  member: () => Member | null | undefined
  storeId: () => number | undefined
  succeeded: () => void
}

/** Registers money that the store has taken for a member's balance. */
export function useMemberRecharge({ isOpen, member, storeId, succeeded }: RechargeOptions) {
  const auth = useAuthStore()
  /** For whom the dialog was opened; it stays theirs, whoever is chosen meanwhile. */
  const recharged = shallowRef<Member | null>(null)
  const tiers = shallowRef<readonly MemberRechargeTier[]>([])
  const form = reactive(blankRecharge(0))
  const saving = ref(false)
  const { loading: tiersLoading, latest, drop } = useLatest()
  const tier = computed(() => tiers.value.find(({ tier_id }) => tier_id === form.tier_id))

  watch(isOpen, open => (open ? void prepareRecharge() : drop()), { immediate: true })

  function refuse(reason: string): void {
    isOpen.value = false
    ElMessage.warning(reason)
  }

  async function prepareRecharge(): Promise<void> {
    const opened = member()
    const store = storeId()
    if (!opened) return refuse('请先选择会员')
    if (!store) return refuse('当前门店尚未就绪，请刷新门店信息后重试')
    recharged.value = opened
    tiers.value = []
    Object.assign(form, blankRecharge(store))
    try {
      const offered = await latest(() => getMemberRechargeOptions(opened.member_id, store))
      if (offered) tiers.value = offered
    } catch (error) {
      ElMessage.error(errorText(error, '充值档位加载失败'))
    }
  }

  function selectTier(id: number): void {
    form.tier_id = id
    form.amount = tier.value?.recharge_amount ?? ''
    form.confirmed = false
  }

  function selectPayType(type: OfflinePayType): void {
    form.pay_type = type
    if (type === 'CASH') form.transaction_no = ''
  }

  function complaint(): string {
    if (!member()) return '当前会员已变更，请重新打开充值窗口'
    if (!form.store_id || form.store_id !== storeId() || form.store_id !== auth.currentStoreId) {
      return '当前门店已变更，请重新打开充值窗口'
    }
    if (!isAmount(form.amount)) return '请输入大于零且最多两位小数的充值金额'
    return form.confirmed ? '' : '请先确认门店已实际收到款项'
  }

  async function saveRecharge(): Promise<void> {
    if (saving.value || !recharged.value) return
    const reason = complaint()
    if (reason) return void ElMessage.warning(reason)
    // The form can be edited while this is on its way.
    const sent = { ...form }
    const gift = yuan(tier.value?.gift_balance)
    saving.value = true
    try {
      await recordMemberRecharge(recharged.value.member_id, sent)
      isOpen.value = false
      ElMessage.success(
        moneyCents(gift) > 0
          ? `充值登记成功，本金 ¥${yuan(sent.amount)}、赠送 ¥${gift} 已到账`
          : `充值登记成功，会员余额已增加 ¥ ${yuan(sent.amount)}`,
      )
      succeeded()
    } catch (error) {
      // Only this opening's number keeps a retry from being booked twice.
      const mayBeBooked = error instanceof ApiError && error.code === 0
      const advice = mayBeBooked ? '；充值可能已入账，请直接在本窗口重试，不会重复入账' : ''
      ElMessage.error(errorText(error, '会员充值登记失败') + advice)
    } finally {
      saving.value = false
    }
  }

  return { recharged, tiers, tiersLoading, tier, form, saving, selectTier, selectPayType, saveRecharge }
}

export type MemberRecharging = ReturnType<typeof useMemberRecharge>
