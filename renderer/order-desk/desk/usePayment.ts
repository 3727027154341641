import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { getOrderDetail, type LaundryOrder, type LaundryOrderDetail } from '../../api/orders'
import { settleDoubts } from '../orderReminders'
import { canRecordPayment } from '../orderRules'
import type { Changes } from './useChanges'
import type { ShownList } from './useShownList'
import type { Work } from './useWork'

type OrderId = Pick<LaundryOrder, 'id'>

/** The order whose payment is taken. Its dialog isn't among the others, since it can open over the pickup check. */
export function usePayment(list: ShownList, changes: Changes, work: Work) {
  const order = shallowRef<LaundryOrderDetail | null>(null)
  const askedId = ref(0)

  async function open({ id }: OrderId): Promise<void> {
    askedId.value = id
    const found = await work.fetchFor('payment', () => getOrderDetail(id), '订单收款信息加载失败')
    if (!found) return
    if (canRecordPayment(found)) {
      order.value = found
      return
    }
    settleDoubts(found)
    ElMessage.warning('订单已无需补款，请刷新列表查看最新支付状态')
    void list.load()
    void changes.readAgain({ orderId: id })
  }

  function paid({ id }: OrderId): void {
    void list.load()
    void changes.readAgain({ orderId: id, warning: '支付已登记，请重新打开订单详情查看最新状态', isPaid: true })
  }

  return reactive({
    order,
    open,
    /** The order that is being read for a payment, or 0. */
    openingId: computed(() => (work.fetching === 'payment' ? askedId.value : 0)),
    close: () => void (order.value = null),
    paid,
  })
}
