import { computed, ref, watch } from 'vue'
import { formatCents } from '../common/values/money'
import type { BasketGroup } from './basket'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import {
  adjustmentAfterBasketChange,
  appliedAdjustment,
  formForItem,
  formForOrder,
  type AdjustedOrder,
  type AdjustmentForm,
} from './manualAdjustment'

/** The price lowered by hand, by the store's owner or manager. */
export function useManualAdjustment(
  state: CounterState,
  messages: Pick<CounterMessages, 'showWarning' | 'showInfo' | 'tell'>,
) {
  /** The dialog's form as it opens; none while it is closed. */
  const manualAdjustmentForm = ref<AdjustmentForm | null>(null)

  const adjustedOrder = computed<AdjustedOrder>(() => ({
    items: state.items.value,
    totals: state.totals.value,
    hasCoupon: state.selectedCoupon.value !== null,
    applied: state.manualAdjustment.value,
  }))
  const canManagePrice = computed(() => ['OWNER', 'STORE_MANAGER'].includes(state.selectedStore.value?.role_code ?? ''))
  const canManualAdjust = computed(
    () => canManagePrice.value && state.orderRules.value?.allow_manual_adjustment === true,
  )

  const drop = () => {
    state.manualAdjustment.value = null
  }
  const couponId = () => state.selectedCoupon.value?.member_coupon_id
  watch([state.selectedStoreId, state.memberId, couponId], drop, { flush: 'sync' })
  watch(
    state.items,
    items => {
      const applied = state.manualAdjustment.value
      if (applied) state.manualAdjustment.value = adjustmentAfterBasketChange(applied, items)
    },
    { flush: 'sync' },
  )

  /** Why no price can be changed now; empty when one can. */
  function refusal(): string {
    if (!state.orderRules.value) return '订单设置未加载，暂不能人工改价'
    if (!state.orderRules.value.allow_manual_adjustment) return '当前站点已关闭人工优惠/改价'
    if (!canManagePrice.value) return '仅店主或店长可进行开单改价'
    if (state.createdOrder.value) return '正式订单已创建，不能再改价'
    return state.items.value.length ? '' : '请先添加衣物'
  }

  /**
   * Opens the dialog for the garment at `position`. Null: the clerk picks one; undefined: with the present price change,
   * or else for the whole order.
   */
  function openManualAdjustment(position?: number | null): void {
    const refused = refusal() || (position === undefined ? '' : itemRefusal(position))
    if (refused) return messages.showWarning(refused)
    manualAdjustmentForm.value =
      position === undefined ? formForOrder(adjustedOrder.value) : formForItem(position, adjustedOrder.value)
  }

  function itemRefusal(position: number | null): string {
    if (state.selectedCoupon.value) return '已选优惠券时仅支持整单改价'
    return position !== null && state.items.value[position]?.entitlement ? '已使用预付权益的衣物不能人工改价' : ''
  }

  const openBasketItemAdjustment = ({ quantity, indexes }: BasketGroup) =>
    openManualAdjustment(quantity === 1 ? indexes[0] : null)

  /** For a form without a complaint. */
  function confirmManualAdjustment(form: AdjustmentForm): void {
    state.manualAdjustment.value = appliedAdjustment(form, state.items.value)
    messages.tell('success', `已设置人工优惠 ¥${formatCents(state.totals.value.manualAdjustmentDiscountCents)}`)
  }

  function removeManualAdjustment(): void {
    drop()
    messages.tell('success', '已取消人工改价')
  }

  /** What the discount under the basket is made of. */
  function showDiscountDetail(): void {
    const { discountCents, manualAdjustmentDiscountCents } = state.totals.value
    if (!discountCents) return messages.showInfo('当前无优惠')
    const coupon = state.selectedCoupon.value
    const parts = [
      `当前预计优惠 ¥${formatCents(discountCents)}`,
      coupon && `；优惠券“${coupon.coupon_name}”预计优惠 ¥${coupon.discount_amount}`,
      state.manualAdjustment.value && `；人工改价优惠 ¥${formatCents(manualAdjustmentDiscountCents)}`,
      '，以服务端开单结果为准',
    ]
    messages.showInfo(parts.filter(Boolean).join(''))
  }

  return {
    manualAdjustmentForm,
    adjustedOrder,
    canManagePrice,
    canManualAdjust,
    openManualAdjustment,
    openBasketItemAdjustment,
    confirmManualAdjustment,
    removeManualAdjustment,
    showDiscountDetail,
  }
}
