import { computed, reactive } from 'vue'
import type { BatchResult, LaundryOrder, LaundryOrderItem } from '../../api/orders'
import { carryOut } from '../../common/deeds/carryOut'
import { confirmed } from '../../common/deeds/confirmThen'
import { showBatchResult } from '../batchResult'
import { completeOrders, rackGarments } from '../deeds'
import type { OrderDesk } from '../desk/useOrderDesk'
import { isRackCandidate } from '../orderRules'
import { itemCodeText } from '../orderTexts'

export interface RackCandidate {
  order: LaundryOrder
  item: LaundryOrderItem
}

/** The actions for all orders that are ticked on the page. */
export function useBatchActions(desk: Pick<OrderDesk, 'orders' | 'list' | 'work'>) {
  const rackable = computed(() =>
    desk.orders.chosenOrders.flatMap(order => order.items.filter(isRackCandidate).map(item => ({ order, item }))),
  )
  const collectable = computed(() => desk.orders.chosenOrders.filter(({ order_status }) => order_status === 'READY'))
  const usesConveyor = (garments: readonly RackCandidate[]) =>
    garments.some(({ order }) => desk.orders.conveyorStores.has(order.store_id))

  /** Loads the list before it shows the result, so that this lies over the newest rows. True if there is a result. */
  async function run(act: () => Promise<BatchResult>, labels: ReadonlyMap<number, string>, name: string) {
    let result: BatchResult | undefined
    await desk.work.saveBatchAlone(() =>
      carryOut({
        act: async () => {
          result = await act()
        },
        failure: `${name}失败`,
        name,
        reload: () => desk.list.load(),
      }),
    )
    if (result) void showBatchResult(result, labels)
    return !!result
  }

  const rack = (garments: readonly RackCandidate[]) =>
    run(
      () =>
        rackGarments(
          garments.map(({ item }) => item.id),
          [...new Set(garments.map(({ order }) => order.id))],
        ),
      new Map(garments.map(({ item }) => [item.id, item.item_code || item.service_name])),
      '批量上挂',
    )

  async function complete(): Promise<void> {
    const orders = collectable.value
    if (!orders.length || desk.work.batchSaving) return
    desk.work.dropFetch()
    const isHandedOver = await confirmed({
      title: '批量确认取衣',
      text: `确认这 ${orders.length} 单的全部衣物均已实际交给顾客，并批量完成取衣？未满足门店付款要求的订单会逐单失败，所选其他状态的订单不会处理。`,
      yes: '已交付，确认结单',
    })
    if (!isHandedOver) return
    const labels = new Map(orders.map(({ id, order_no }) => [id, order_no]))
    await run(() => completeOrders([...labels.keys()]), labels, '批量结单')
  }

  return reactive({ rackable, collectable, usesConveyor, rack, complete })
}

export type BatchActions = ReturnType<typeof useBatchActions>

export const candidateText = ({ order, item }: RackCandidate) => `${itemCodeText(item)} · ${order.order_no}`
