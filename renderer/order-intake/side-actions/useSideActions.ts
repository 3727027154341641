import { computed } from 'vue'
import type { Counter } from '../useCounter'
import type { useRecharge } from './useRecharge'

interface SideAction {
  label: '挂单' | '充值' | '卡项' | '优惠券' | '改价' | '备注'
  run: () => unknown
  disabled?: boolean
  /** Why the action is disabled, for everybody or for this user. */
  hint?: string
  /** Whether the order has one already, such as a remark. */
  isSet?: boolean
}

/** The buttons beside the basket, as far as the user may use them. */
export function useSideActions(
  { order, drawer, coupon, priceChange, holds, remark, messages, can }: Counter,
  { canRecharge, openRecharge }: ReturnType<typeof useRecharge>,
) {
  const holdHint = () => {
    if (!order.orderRules) return '订单设置未加载，暂不能挂单'
    return order.orderRules.allow_hold ? '' : '当前站点已关闭挂单功能'
  }
  const priceHint = () => {
    if (!order.orderRules) return '订单设置未加载，暂不能人工改价'
    if (!order.orderRules.allow_manual_adjustment) return '当前站点已关闭人工优惠/改价'
    return priceChange.canManagePrice ? '' : '仅店主或店长可人工改价'
  }

  const sideActions = computed(() => {
    const isMade = order.createdOrder !== null
    const listed: (SideAction | false)[] = [
      holds.canHold() && {
        label: '挂单',
        run: holds.holdCurrentOrder,
        disabled: holds.holding || holdHint() !== '' || isMade,
        hint: holdHint(),
      },
      canRecharge() && { label: '充值', run: openRecharge },
      can('laundry_member_card_list') && {
        label: '卡项',
        run: openCardEntitlement,
        disabled: isMade,
        isSet: order.items.some(({ entitlement }) => entitlement),
      },
      can('laundry_order_coupon_options') && { label: '优惠券', run: coupon.openCouponDialog },
      {
        label: '改价',
        run: () => priceChange.openManualAdjustment(),
        disabled: !priceChange.canManualAdjust || isMade,
        hint: priceHint(),
        isSet: order.manualAdjustment !== null,
      },
      { label: '备注', run: remark.openOrderRemark, disabled: isMade, isSet: order.orderRemark !== '' },
    ]
    return listed.filter(action => action !== false)
  })

  /** Opens the first garment without a card, or else the first of all, to choose its card. */
  function openCardEntitlement(): void {
    if (order.createdOrder) return messages.showWarning('正式订单已创建，不能再修改卡项')
    if (!order.member) return messages.showWarning('请先选择会员，散客不能使用会员卡项')
    const withoutCard = order.items.findIndex(({ entitlement }) => !entitlement)
    const index = Math.max(0, withoutCard)
    const item = order.items[index]
    if (!item) return messages.showWarning('请先添加衣物')
    const service = order.catalogue.serviceById.get(item.serviceId)
    if (!service) return messages.tell('error', '衣物服务信息不存在，请刷新价目表后重试')
    drawer.openItemDialog(service, { index, initialTab: 'entitlement' })
  }

  return sideActions
}
