import { ref, shallowRef, watch } from 'vue'
import { getEligibleCoupons, type EligibleCoupon } from '../api/coupons'
import { errorText } from '../common/errorText'
import { useLatest } from '../common/useLatest'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'

interface CouponOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'showWarning' | 'tell'>
  can: (permission: string) => boolean
}

/** A member's coupon for the whole order. Its amount is the back-end's quote for the order as it stood. */
export function useCoupon({ state, messages, can }: CouponOptions) {
  const couponVisible = ref(false)
  const couponChoice = ref<number>()
  const eligibleCoupons = shallowRef<EligibleCoupon[]>([])
  const { loading: couponLoading, latest } = useLatest()

  function choose(coupon: EligibleCoupon | null): void {
    state.selectedCoupon.value = coupon
    couponChoice.value = coupon?.member_coupon_id
  }

  // The quote no longer holds for another order.
  watch([state.items, state.selectedStoreId, state.memberId], () => choose(null), { flush: 'sync' })

  async function openCouponDialog(): Promise<void> {
    if (!can('laundry_order_coupon_options')) return
    if (!state.member.value) return messages.showWarning('优惠券仅限会员使用，请先选择会员')
    if (!state.items.value.length) return messages.showWarning('请先添加衣物')
    couponVisible.value = true
    try {
      const coupons = await latest(() => getEligibleCoupons(state.orderPayload()))
      if (!coupons) return
      eligibleCoupons.value = coupons
      couponChoice.value = state.selectedCoupon.value?.member_coupon_id
    } catch (error) {
      eligibleCoupons.value = []
      messages.tell('error', errorText(error, '可用优惠券加载失败'))
    }
  }

  function confirmCoupon(): void {
    choose(eligibleCoupons.value.find(coupon => coupon.member_coupon_id === couponChoice.value) ?? null)
    couponVisible.value = false
  }

  function removeCoupon(): void {
    choose(null)
    couponVisible.value = false
  }

  return {
    couponVisible,
    couponChoice,
    couponLoading,
    eligibleCoupons,
    openCouponDialog,
    confirmCoupon,
    removeCoupon,
  }
}
