import { ref } from 'vue'
import { errorText } from '../../common/errorText'
import type { Counter } from '../useCounter'

/** Tops up the member's balance without leaving the order. */
export function useRecharge({ order, customer, messages, can }: Counter) {
  const rechargeVisible = ref(false)
  const canRecharge = () => can('laundry_member_recharge_options') && can('laundry_member_recharge_add')

  function openRecharge(): void {
    if (!canRecharge()) return
    if (!order.member) return messages.showWarning('请先选择会员，散客不能办理会员充值')
    if (!order.selectedStore) return messages.showWarning('当前门店尚未就绪，请刷新门店信息后重试')
    rechargeVisible.value = true
  }

  function handleRechargeClosed(mayBeBooked: boolean): void {
    if (mayBeBooked) void customer.refreshMember().catch(() => {})
  }

  async function handleRechargeSuccess(): Promise<void> {
    try {
      await customer.refreshMember()
    } catch (error) {
      messages.showWarning(errorText(error, '充值已到账，会员余额刷新失败，请重新选择会员'))
    }
  }

  return { rechargeVisible, canRecharge, openRecharge, handleRechargeSuccess, handleRechargeClosed }
}
