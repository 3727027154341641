import { computed, watch } from 'vue'
import type { CatalogService } from '../api/catalogue'
import { remindUntilRestart } from '../common/reminders/remind'
import { basketGroups, type BasketGroup, type BasketItem } from './basket'
import { isSellable } from './catalogue'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import { customerLine, isSameCustomer, orderCustomer } from './orderPayload'
import { basketGroupPayableCents } from './pricing'
import type { ItemDialogOptions } from './useServiceDrawer'

interface BasketOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'showWarning' | 'tell' | 'confirmed'>
  openItemDialog: (service: CatalogService, options?: ItemDialogOptions) => void
  chooseCustomer: () => void
}

/** The garments of the order, with one entry on the screen for each kind. */
export function useBasket({ state, messages, openItemDialog, chooseCustomer }: BasketOptions) {
  /** An entry that stays as it was keeps its object, so that only the others are drawn again. */
  const groups = computed<BasketGroup[]>(before => {
    const former = new Map(before?.map(group => [group.key, group]))
    return basketGroups(state.items.value, state.catalogue.value.attributes).map(group => {
      const same = former.get(group.key)
      return same?.item === group.item && String(same.indexes) === String(group.indexes) ? same : group
    })
  })

  // A coupon and a price change end with the garments that they were set for, and a price change with the coupon, too.
  // The customer has been told the amount with them, and would pay more without anybody noticing.
  watch(state.inHand, (order, before) => {
    // After an order, and with another customer, the next basket begins.
    if (state.createdOrder.value || !isSameCustomer(orderCustomer(order), orderCustomer(before))) return
    const isOtherBasket = order.items !== before.items
    // Without a change of either, the clerk has taken the price change back.
    if (!isOtherBasket && order.coupon === before.coupon) return
    const ended = [
      isOtherBasket && before.coupon && !order.coupon && '优惠券',
      before.adjustment && !order.adjustment && '改价',
    ].filter(Boolean)
    if (!ended.length) return
    // Not a hint, which the next one would replace.
    messages.tell(
      'warning',
      `${isOtherBasket ? '衣物' : '优惠券'}有变动，${ended.join('和')}已取消，如需使用请重新设置`,
    )
  })

  // In a queue the next person's garments would go to the former customer, and be paid from that one's balance. Said with
  // the first garment, since many only ask for a price, and until the order is paid: that is when it matters most.
  watch(
    () => state.isFormerCustomer.value && state.items.value.length > 0,
    (isBegun, _, onCleanup) => {
      if (!isBegun) return
      const customer = customerLine(state.inHand.value)
      onCleanup(remindUntilRestart(`仍在为上一单的顾客“${customer}”开单，如已换人，请重新选择顾客`).close)
    },
  )

  const serviceOf = (item: BasketItem | undefined) => item && state.catalogue.value.serviceById.get(item.serviceId)

  /** A click on a service of the catalogue. */
  function addItem(service: CatalogService): void {
    if (!isSellable(service)) return
    if (state.hasCustomer.value) return openItemDialog(service)
    chooseCustomer()
    messages.showWarning('请先选择会员或使用散客开单')
  }

  function editItem(index: number): void {
    const service = serviceOf(state.items.value[index])
    if (service) openItemDialog(service, { index })
  }

  function addMatchingItem(item: BasketItem): void {
    const service = serviceOf(item)
    if (!service) return messages.showWarning('衣物服务信息不存在，请刷新价目表后重试')
    openItemDialog(service, { matchingItem: item })
  }

  const removeIndexes = (indexes: readonly number[]) => {
    state.items.value = state.items.value.filter((_, index) => !indexes.includes(index))
  }

  async function clearItems(): Promise<void> {
    const question = { title: '清空订单', text: '确认清空本单已选衣物吗？', yes: '清空订单', danger: true }
    if (await messages.confirmed(question)) state.items.value = []
  }

  return {
    basketGroups: groups,
    basketGroupPayableCents: (group: BasketGroup) =>
      basketGroupPayableCents(group, state.totals.value, state.selectedCoupon.value),
    addItem,
    editItem,
    addMatchingItem,
    removeGroupedItem: (group: BasketGroup) => removeIndexes(group.indexes.slice(-1)),
    removeBasketGroup: (group: BasketGroup) => removeIndexes(group.indexes),
    clearItems,
  }
}
