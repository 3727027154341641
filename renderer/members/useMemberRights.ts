import { computed, reactive } from 'vue'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'

/** What the user may do with members. Some of it depends on the current store. */
export function useMemberRights() {
  const auth = useAuthStore()
  const permissions = usePermissionStore()
  const can = (key: string) => permissions.hasPermission(key)
  const canAll = (...keys: string[]) => computed(() => permissions.hasAllPermissions(keys))

  return reactive({
    can,
    canRecharge: canAll('laundry_member_recharge_options', 'laundry_member_recharge_add'),
    canViewBalanceLogs: canAll('laundry_member_balance_log'),
    canAdjustBalance: computed(() => can('laundry_member_balance_adjust') && auth.currentStore?.role_code === 'OWNER'),
    canSellCards: canAll('laundry_member_card_options', 'laundry_member_card_activate'),
    canIssueCoupons: canAll('laundry_member_coupon_list', 'laundry_coupon_issue'),
  })
}

export type MemberRights = ReturnType<typeof useMemberRights>
