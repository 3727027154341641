import { ref } from 'vue'
import { oldBalance, remindOfOldBalance } from '../../members/oldBalance'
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
    // The dialog names the balance, which another till may have changed.
    customer.refreshMember().catch(() => {})
  }

  function handleRechargeClosed(mayBeBooked: boolean): void {
    if (mayBeBooked) refreshBalance(oldBalance.afterDoubt)
  }

  const handleRechargeSuccess = () => refreshBalance(oldBalance.afterRecharge)

  function refreshBalance(failure: string): void {
    const { member } = order
    customer.refreshMember().catch(() => member && remindOfOldBalance(member, failure))
  }

  return { rechargeVisible, canRecharge, openRecharge, handleRechargeSuccess, handleRechargeClosed }
}
