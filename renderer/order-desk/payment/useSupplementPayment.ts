import { ElMessage } from 'element-plus'
import { computed, reactive, ref, toRaw, watch } from 'vue'
import {
  getOrderPaymentState,
  recordOrderPayment,
  type LaundryOrderDetail,
  type OrderPaymentState,
} from '../../api/orders'
import { errorText } from '../../common/values/errorText'
import { formatCents, readCents, sumCents } from '../../common/values/money'
import { paymentRegistration, type PaymentEntry } from '../../common/deeds/paymentRegistration'
import { useIsLeft } from '../../common/deeds/useIsLeft'
import { useLatest } from '../../common/useLatest'
import { isRefusal } from '../../core/client'
import { payAgain, paymentIsBooked, remindOfPayment } from '../orderReminders'
import { outstandingCents } from '../orderRules'

interface SupplementPaymentOptions {
  paid: () => void
  /** Called when the order has changed since the desk read it, or may have, as after a refusal. */
  outdated: () => void
  close: () => void
}

const mostLegs = 10

/** Takes money for an existing order, in up to ten parts. It is registered once, however often it is sent. */
export function useSupplementPayment(order: LaundryOrderDetail, { paid, outdated, close }: SupplementPaymentOptions) {
  const { pendingPayments, readBooks, register, settle } = paymentRegistration({
    getOrderPaymentState,
    // Once the request has succeeded, the payments count as booked, whatever its answer says of them.
    async recordOrderPayment(orderId, legs, scene) {
      await recordOrderPayment(orderId, legs, scene)
      return { order, payments: legs.map(leg => ({ ...leg, status: 'SUCCESS', pay_time: 0 })) }
    },
  })
  const { loading, latest } = useLatest()
  const isLeft = useIsLeft()
  let submitting = false
  const owedCents = ref(0)
  /** The payments as the clerk enters them. Pending ones are shown in their place, and can't be changed. */
  const legs = ref<PaymentEntry[]>([])

  const pending = computed(() => pendingPayments(order.id))
  const shownLegs = computed(() => pending.value ?? legs.value)
  const enteredCents = computed(() => sumCents(shownLegs.value.map(({ amount }) => readCents(amount) ?? 0)))

  const readOwed = (state: OrderPaymentState) => (owedCents.value = outstandingCents(state.order))

  async function load(): Promise<void> {
    const sent = pending.value
    try {
      const state = await latest(() => readBooks(order.id))
      if (!state) return
      readOwed(state)
      if (owedCents.value !== outstandingCents(order)) outdated()
      if (settle(order.id, state)) {
        finish()
        return close()
      }
      const unbooked = sent?.filter(leg => !state.payments.some(({ payment_no }) => payment_no === leg.payment_no))
      // The pending payments have paid the rest, and the screen that sent them tells the clerk.
      if (unbooked?.length === 0 && !owedCents.value) return close()
      fillIn(unbooked)
    } catch (error) {
      ElMessage.error(errorText(error, '付款记录加载失败'))
      close()
    }
  }

  /** Fills the form with the payments that were sent and aren't booked, or else with all that is owed. */
  function fillIn(unbooked: readonly PaymentEntry[] = []): void {
    // The order was read again while the clerk was at the form. A press that comes now is still meant for the former
    // amounts, so they are set to zero, which can't be registered.
    if (legs.value.length) for (const leg of legs.value) leg.amount = '0.00'
    // Only these payments still tell how the customer has paid.
    else if (unbooked.length) legs.value = unbooked.map(leg => ({ ...leg }))
    else legs.value = [{ pay_type: 'WECHAT', amount: formatCents(owedCents.value) }]
  }

  function finish(): void {
    paymentIsBooked(order)
    // The payment of another order may be open by now.
    ElMessage.success(isLeft() ? `订单 ${order.order_no} 收款已登记` : '收款已登记')
    paid()
  }

  function validatePayments(): { text: string } | undefined {
    if (pending.value) return
    if (!legs.value.length || !legs.value.every(({ amount }) => readCents(amount))) {
      return { text: '请输入大于零的有效收款金额' }
    }
    if (enteredCents.value > owedCents.value) return { text: '本次收款不能超过待收金额' }
    if (!order.member_id && legs.value.some(({ pay_type }) => pay_type === 'BALANCE')) {
      return { text: '非会员订单不能使用会员余额' }
    }
  }

  /** True when the money is registered. */
  async function confirmPayment(): Promise<boolean> {
    const ended = payAgain(order)
    const scene = order.order_status === 'READY' ? 'PICKUP' : 'ORDER'
    submitting = true
    const result = await register(order.id, structuredClone(toRaw(legs.value)), scene)
    submitting = false
    ended()
    if (result.registered) {
      finish()
      return true
    }
    if (result.state) readOwed(result.state)
    const isRefused = isRefusal(result.error)
    if (isRefused) outdated()
    const text = errorText(result.error, '收款登记失败，请核对后重试')
    // A clerk who has left the screen has the money, and thinks that it is registered.
    if (isRefused && !isLeft()) ElMessage.error(text)
    else remindOfPayment(order, text, isRefused)
    return false
  }

  void load()
  // A counter that was left while it created the order sends its payment late. Less is owed then.
  watch(pending, sent => sent && !submitting && void load())

  return reactive({
    loading,
    owedCents,
    legs: shownLegs,
    isPending: computed(() => !!pending.value),
    canAdd: computed(() => !pending.value && legs.value.length < mostLegs),
    enteredCents,
    leftCents: computed(() => Math.max(0, owedCents.value - enteredCents.value)),
    addLeg: () => void legs.value.push({ pay_type: 'CASH', amount: '0.00' }),
    removeLeg: (at: number) => void legs.value.splice(at, 1),
    validatePayments,
    confirmPayment,
  })
}
