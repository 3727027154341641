import { ref } from 'vue'
import { oldBalance } from '../../members/memberTexts'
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
    if (mayBeBooked) void refreshBalance(oldBalance.afterDoubt)
  }

  const handleRechargeSuccess = () => refreshBalance(oldBalance.afterRecharge)

  const refreshBalance = (failure: string) => customer.refreshMember().catch(() => messages.remind(failure))

  return { rechargeVisible, canRecharge, openRecharge, handleRechargeSuccess, handleRechargeClosed }
}
