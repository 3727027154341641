import { ElMessage } from 'element-plus'
import { computed, reactive, ref, shallowRef } from 'vue'
import { resolveGarmentQr } from '../../api/garments'
import { getOrderDetail, type LaundryOrderDetail, type LaundryOrderItem } from '../../api/orders'
import { carryOut } from '../../common/deeds/carryOut'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { forget } from '../../common/reminders/remind'
import { tellNewest } from '../../common/reminders/tellNewest'
import { useLatest } from '../../common/useLatest'
import { completeOrder } from '../deeds'
import type { OrderDesk } from '../desk/useOrderDesk'
import { completionOf, placeOf, settleDoubts } from '../orderReminders'
import { isSettled } from '../orderRules'
import { useGarmentScans } from './useGarmentScans'

const notWaiting = '该衣物当前不是待取状态'
/** Why the order can't be collected. After a colleague has handed it over, nobody has to look for missing garments. */
const notReady = ({ order_status }: { order_status: string }) =>
  ['COMPLETED', 'CANCELLED'].includes(order_status) ? notWaiting : '该订单尚未全部上挂，当前不能取衣'

/** An order is handed over when each garment was scanned and all of it is paid. The first scan chooses the order. */
export function usePickupCheck(desk: Pick<OrderDesk, 'list' | 'changes'>) {
  const order = shallowRef<LaundryOrderDetail | null>(null)
  const verified = reactive(new Set<number>())
  const saving = ref(false)
  const { latest } = useLatest()
  const isLeft = useIsLeft()

  const garments = computed(() => order.value?.items.filter(({ item_status }) => item_status !== 'CANCELLED') ?? [])
  const verifiedCount = computed(() => garments.value.filter(({ id }) => verified.has(id)).length)
  const isVerified = computed(() => garments.value.length > 0 && verifiedCount.value === garments.value.length)
  const settled = computed(() => !!order.value && isSettled(order.value))

  const { code, scan } = useGarmentScans({ find, take: verify, failure: '扫码取衣失败' })

  /** The scanned garment with its order, or a text that says why it can't be collected. */
  async function find(text: string): Promise<string | { item: LaundryOrderItem; of: LaundryOrderDetail }> {
    const garment = await resolveGarmentQr(text)
    if (garment.order_status !== 'READY') return notReady(garment)
    if (order.value && order.value.id !== garment.order_id) return '这件衣物不属于当前取衣订单，请核对后重新扫描'
    const of = order.value ?? (await getOrderDetail(garment.order_id))
    // The list and the drawer end reminders as they read an order, but perhaps neither has read this one.
    settleDoubts(of)
    if (of.order_status !== 'READY') return notReady(of)
    const item = of.items.find(({ id }) => id === garment.item_id)
    return item?.item_status === 'READY' && garment.item_status === 'READY' ? { item, of } : notWaiting
  }

  function verify({ item, of }: { item: LaundryOrderItem; of: LaundryOrderDetail }): void {
    order.value ??= of
    forget(placeOf(item))
    if (verified.has(item.id)) ElMessage.info('该衣物已经核验，请继续扫描其他衣物')
    else tellNewest(`已核验：${item.service_name}`)
    verified.add(item.id)
  }

  /** True when the order was completed. */
  async function complete(): Promise<boolean> {
    const handedOver = order.value
    if (!handedOver || !isVerified.value || !settled.value) return false
    return carryOut({
      act: () => desk.changes.attempt(handedOver.id, () => completeOrder(handedOver.id)),
      // The next customer's order may be in a new pickup check by now.
      done: () => (isLeft() ? `订单 ${handedOver.order_no} 取衣完成` : '全部衣物已核验，订单取衣完成'),
      failure: '确认取衣失败',
      name: completionOf(handedOver),
      number: handedOver.order_no,
      busy: saving,
      reload: () => void desk.list.load(),
    })
  }

  desk.changes.on(async ({ orderId, isPaid }) => {
    if (order.value?.id !== orderId) return
    try {
      const fresh = await latest(() => getOrderDetail(orderId))
      if (fresh) order.value = fresh
    } catch {
      ElMessage.warning(`${isPaid ? '支付已登记' : '订单刷新失败'}，请关闭扫码取衣窗口后重新进入`)
    }
  })

  return reactive({
    code,
    order,
    garments,
    verified,
    verifiedCount,
    isVerified,
    settled,
    saving,
    scan,
    complete,
  })
}
