import { ref, watch } from 'vue'
import { convertHold, getHold, saveHold, type HoldSavePayload, type OrderHold } from '../api/holds'
import { getMemberInfo } from '../api/members'
import { createLaundryOrder, type LaundryOrder, type OrderCreatePayload } from '../api/orders'
import { actOrFind } from '../common/carryOut'
import { errorText } from '../common/errorText'
import { useIsLeft } from '../common/useIsLeft'
import { isRefusal } from '../core/client'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { holdPayload, restoreItems } from './holdDraft'
import { holdFinder, isSameBasket } from './holds/findHold'
import { noteMove } from './holds/remindOfMove'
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

/** Baskets put aside for later, and what becomes of them. */
export function useHolds({ state, messages, can, catalogue, customer, selectStore }: HoldOptions) {
  /** A hold is being saved or taken up. The order must not change under it, so the counter waits. */
  const holding = ref(false)
  const isLeft = useIsLeft()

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
    const hadCard = state.items.value.some(({ entitlement }) => entitlement)
    const number = await whileHolding(saveOrder)
    if (!number) return
    await catalogue.loadCatalogAnew()
    if (catalogue.loadError.value) messages.tell('warning', `挂单 ${number} 已保存，但价目表加载失败，请重试`)
    else messages.tell('success', `挂单 ${number} 已保存，可在挂单管理中恢复`)
    if (hadCard) messages.tell('warning', '营销权益未被锁定，恢复挂单后需要重新选择')
  }

  /** Answers with the hold's number; with nothing after a failure, which leaves the order as it is. */
  async function saveOrder(): Promise<string | undefined> {
    try {
      const { attributes } = state.catalogue.value
      const payload = holdPayload(state.inHand.value, attributes, state.totals.value.payableCents)
      const { hold_no } = await putAside(payload)
      state.activeHoldId.value = 0
      state.orderRemark.value = ''
      customer.resetCustomer()
      return hold_no
    } catch (error) {
      const text = errorText(error, '挂单失败')
      // The garments are gone from the counter: whoever has left thinks that they are on hold.
      if (isLeft()) messages.remind(`${customerLine(state.inHand.value)}：挂单可能未保存，请到挂单管理核对；${text}`)
      else messages.tell('error', text)
    }
  }

  /** A basket that was sent, and may be on hold although nobody said so. */
  let sent: { basket: HoldSavePayload; find: () => Promise<OrderHold | undefined> } | null = null

  /**
   * Nothing tells a repetition from a second hold, and each of two could become an order. So a new one is looked for
   * when its answer was lost, and before it is sent again.
   */
  async function putAside(basket: HoldSavePayload): Promise<OrderHold> {
    if (state.activeHoldId.value) return saveAgain(basket, state.activeHoldId.value)
    const canFind = can('laundry_order_hold_list') && can('laundry_order_hold_info')
    const again = sent && isSameBasket(sent.basket, basket) ? sent : null
    const made = await sent?.find()
    if (made && !again && can('laundry_order_hold_edit') && can('laundry_order_hold_convert')) {
      // What has changed since goes over it, as if it had been taken up again.
      sent = null
      state.activeHoldId.value = made.id
      return saveAgain(basket, made.id)
    }
    const { find } = (sent = again ?? { basket, find: canFind ? await holdFinder(basket) : async () => undefined })
    const hold = (again && made) ?? (await actOrFind(() => saveHold(basket), find))
    sent = null
    return hold
  }

  /** Takes a hold up again, whole or not at all. True when it is in the basket. */
  async function takeUp(id: number): Promise<boolean> {
    const hold = await getHold(id)
    if (hold.status !== 'ACTIVE' || hold.bucket === 'expired' || !hold.draft?.items?.length) {
      throw new Error('挂单已处理、过期或衣物数据无效')
    }
    if (!state.stores.value.some(store => store.id === hold.store_id)) throw new Error('当前账号无权访问挂单门店')
    const member = hold.member_id ? await getMemberInfo(hold.member_id) : null
    if (isLeft()) return false

    if (hold.store_id !== state.selectedStoreId.value) {
      state.selectedStoreId.value = hold.store_id
      selectStore(hold.store_id)
      if (state.selectedStore.value) noteMove(state.selectedStore.value)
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

  /** It may be an order by now, for the answer was lost, or a colleague has made it one or deleted it. */
  let goneHoldId = 0

  /** What has become of a hold that took nothing. */
  async function lookAfter(id: number): Promise<void> {
    try {
      const { status, bucket } = await getHold(id)
      if (status !== 'ACTIVE') goneHoldId = id
      // Nobody takes it up any more: the basket is an order of its own.
      else if (bucket === 'expired') state.activeHoldId.value = 0
    } catch (error) {
      if (isRefusal(error)) goneHoldId = id
    }
  }

  async function saveAgain(basket: HoldSavePayload, id: number): Promise<OrderHold> {
    try {
      return await saveHold(basket, id)
    } catch (error) {
      if (isRefusal(error)) await lookAfter(id)
      throw error
    }
  }

  /** A basket that came from a hold becomes the order of that hold. */
  async function createOrder(order: OrderCreatePayload): Promise<LaundryOrder> {
    if (sent && !state.activeHoldId.value && can('laundry_order_hold_convert')) {
      // Put aside without an answer, and paid after all: left on hold, it could become a second order.
      state.activeHoldId.value = (await sent.find().catch(() => undefined))?.id ?? 0
    }
    const holdId = state.activeHoldId.value
    if (!holdId) return createLaundryOrder(order)
    if (!can('laundry_order_hold_convert')) throw new Error('当前角色没有恢复挂单开单权限')
    try {
      const made = await convertHold(holdId, order)
      state.activeHoldId.value = 0
      return made
    } catch (error) {
      if (isRefusal(error)) await lookAfter(holdId)
      else goneHoldId = holdId
      throw error
    }
  }

  // What follows an emptied basket is an order of its own: nothing else can become the order of such a hold.
  watch(state.items, ({ length }) => {
    if (length) return
    sent = null
    if (state.activeHoldId.value === goneHoldId) state.activeHoldId.value = 0
  })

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
