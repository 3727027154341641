import { ref, watch } from 'vue'
import { convertHold, getHold, saveHold } from '../api/holds'
import { getMemberInfo } from '../api/members'
import { createLaundryOrder, type LaundryOrder, type OrderCreatePayload } from '../api/orders'
import { errorText } from '../common/values/errorText'
import { aboutTill } from '../common/reminders/remind'
import { storeLabel } from '../common/values/storeLabel'
import { useIsLeft } from '../common/deeds/useIsLeft'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { holdPayload, restoreItems } from './holdDraft'
import { customerLine } from './orderPayload'
import type { useCatalogue } from './useCatalogue'
import type { useCustomer } from './useCustomer'

interface HoldOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'showWarning' | 'tell' | 'remind'>
  can: (permission: string) => boolean
  catalogue: Pick<ReturnType<typeof useCatalogue>, 'loadCatalog' | 'loadCatalogAnew' | 'loadError'>
  customer: Pick<ReturnType<typeof useCustomer>, 'setMember' | 'setGuest' | 'resetCustomer'>
  selectStore: (storeId: number) => void
}

/** Baskets put aside for later, and taken up again. */
export function useHolds({ state, messages, can, catalogue, customer, selectStore }: HoldOptions) {
  /** A hold is being saved or taken up. The order must not change under it, so the counter waits. */
  const holding = ref(false)
  const isLeft = useIsLeft()
  /** The hold that was last saved again or ordered. If that failed, it may be gone: ordered, deleted or expired. */
  let triedHoldId = 0
  // Whoever then empties the basket begins an order of its own. It would be refused for as long as it is the hold's.
  watch(state.items, ({ length }) => {
    if (!length && state.activeHoldId.value === triedHoldId) state.activeHoldId.value = 0
  })

  const canHold = () => can(state.activeHoldId.value ? 'laundry_order_hold_edit' : 'laundry_order_hold_add')
  const canRestore = () => can('laundry_order_hold_info') && can('laundry_order_hold_convert')

  /** Why the basket can't be put aside now; empty when it can. */
  function refusal(): string {
    if (!state.orderRules.value) return '订单设置未加载，暂不能挂单'
    if (!state.orderRules.value.allow_hold) return '当前站点已关闭挂单功能'
    if (state.createdOrder.value) return '正式订单已创建，不能再挂单'
    if (!state.items.value.length || !state.hasCustomer.value) return '请先选择客户并添加衣物'
    return state.manualAdjustment.value ? '改价不写入挂单草稿；请先取消改价，恢复挂单后再重新设置' : ''
  }

  async function whileHolding<T>(step: () => Promise<T>): Promise<T> {
    holding.value = true
    try {
      return await step()
    } finally {
      holding.value = false
    }
  }

  async function holdCurrentOrder(): Promise<void> {
    if (!canHold() || holding.value) return
    const refused = refusal()
    if (refused) return messages.showWarning(refused)
    const hadBenefit = state.selectedCoupon.value !== null || state.items.value.some(({ entitlement }) => entitlement)
    const number = await whileHolding(saveOrder)
    if (!number) return
    await catalogue.loadCatalogAnew()
    if (catalogue.loadError.value) messages.tell('warning', `挂单 ${number} 已保存，但价目表加载失败，请重试`)
    else messages.tell('success', `挂单 ${number} 已保存，可在挂单管理中恢复`)
    if (hadBenefit) messages.tell('warning', '营销权益未被锁定，恢复挂单后需要重新选择')
  }

  /** Answers with the hold's number; with nothing after a failure, which leaves the order as it is. */
  async function saveOrder(): Promise<string | undefined> {
    try {
      const { attributes } = state.catalogue.value
      const payload = holdPayload(state.inHand.value, attributes, state.totals.value.payableCents)
      triedHoldId = state.activeHoldId.value
      const { hold_no } = await saveHold(payload, triedHoldId)
      state.activeHoldId.value = 0
      state.orderRemark.value = ''
      customer.resetCustomer()
      return hold_no
    } catch (error) {
      const text = errorText(error, '挂单失败')
      // A clerk who has left the screen thinks that the garments are on hold, so a reminder tells.
      if (isLeft()) messages.remind(`${customerLine(state.inHand.value)}：挂单可能未保存，请到挂单管理核对；${text}`)
      else messages.tell('error', text)
    }
  }

  /** Creates the order. If the basket came from a hold, that becomes the order, or there could be two. */
  async function createOrder(order: OrderCreatePayload): Promise<LaundryOrder> {
    if (!state.activeHoldId.value) return createLaundryOrder(order)
    if (!can('laundry_order_hold_convert')) throw new Error('当前角色没有恢复挂单开单权限')
    triedHoldId = state.activeHoldId.value
    const made = await convertHold(triedHoldId, order)
    state.activeHoldId.value = 0
    return made
  }

  /**
   * Puts a hold's garments back into the basket, all or none. True when they are there. Its store and its customer may
   * stay chosen after a failure.
   */
  async function takeUp(id: number): Promise<boolean> {
    const hold = await getHold(id)
    if (hold.status !== 'ACTIVE' || hold.bucket === 'expired' || !hold.draft?.items?.length) {
      throw new Error('挂单已处理、过期或衣物数据无效')
    }
    const store = state.stores.value.find(({ id }) => id === hold.store_id)
    if (!store) throw new Error('当前账号无权访问挂单门店')
    const member = hold.member_id ? await getMemberInfo(hold.member_id) : null
    if (isLeft()) return false

    if (hold.store_id !== state.selectedStoreId.value) {
      state.selectedStoreId.value = hold.store_id
      selectStore(hold.store_id)
      // The next orders are booked in that store, too.
      messages.remind(`门店已随挂单切换为“${storeLabel(store)}”，后续订单也开在该店`, { about: aboutTill })
    }
    if (member) customer.setMember(member)
    else customer.setGuest(hold.customer_name, hold.customer_mobile)
    if (!(await catalogue.loadCatalog())) {
      if (catalogue.loadError.value) throw new Error(catalogue.loadError.value)
      return false
    }
    state.items.value = restoreItems(hold.draft, state.catalogue.value)
    state.orderRemark.value = hold.draft.remark || ''
    state.activeHoldId.value = id
    messages.tell('success', `已恢复挂单 ${hold.hold_no}，金额已按当前价目表刷新`)
    return true
  }

  return {
    holding,
    canHold,
    canRestore,
    holdCurrentOrder,
    takeUp,
    whileHolding,
    createOrder,
  }
}
