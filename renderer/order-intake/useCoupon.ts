import { ref, watch } from 'vue'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'

interface CouponOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'showWarning'>
  can: (permission: string) => boolean
}

/** A member's coupon for the whole order. Its amount is the back-end's quote for the order as it stood. */
export function useCoupon({ state, messages, can }: CouponOptions) {
  const couponVisible = ref(false)

  // When the order changes, the quote no longer holds.
  const removeCoupon = () => {
    state.selectedCoupon.value = null
  }
  watch([state.items, state.selectedStoreId, state.memberId], removeCoupon, { flush: 'sync' })

  function openCouponDialog(): void {
    if (!can('laundry_order_coupon_options')) return
    if (!state.member.value) return messages.showWarning('优惠券仅限会员使用，请先选择会员')
    if (!state.items.value.length) return messages.showWarning('请先添加衣物')
    couponVisible.value = true
  }

  return { couponVisible, openCouponDialog, removeCoupon }
}
