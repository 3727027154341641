import { computed, onScopeDispose, ref, shallowRef } from 'vue'
import { getOrderPaymentState, recordOrderPayment, type OrderPayment, type OrderPaymentState } from '../api/orders'
import { errorText } from '../common/values/errorText'
import { formatCents, moneyCents, sumCents } from '../common/values/money'
import { payTypeNames } from '../common/values/payTypeNames'
import { aboutPayment, paymentRegistration } from '../common/deeds/paymentRegistration'
import { useIsLeft } from '../common/deeds/useIsLeft'
import { isRefusal } from '../core/client'
import type { CounterMessages } from './counterMessages'
import { isSameCustomer, orderCustomer } from './orderPayload'
import { settlementMessage, settlementTexts, type Settlement } from './settlement'
import { useOrderCreation, type OrderCreationOptions } from './useOrderCreation'
import { usePaymentEntry } from './usePaymentEntry'

/**
 * - closed: the clerk fills the basket
 * - entering: the drawer is open, its amounts are a preview
 * - created: the order exists and its payments can be entered; the drawer stays until it is settled
 * - pending: payments were sent and may be booked; they can only be sent again
 * - settled: the success panel
 */
type CheckoutStage = 'closed' | 'entering' | 'created' | 'pending' | 'settled'

interface CheckoutOptions extends OrderCreationOptions {
  messages: Pick<CounterMessages, 'showWarning' | 'tell' | 'remind' | 'confirmed'>
  payments?: {
    recordOrderPayment: typeof recordOrderPayment
    getOrderPaymentState: typeof getOrderPaymentState
  }
  refreshMember: () => Promise<void>
  refreshCatalog: () => Promise<void>
  chooseCustomer: () => void
}

const requoted = '服务端已按权益或优惠券规则重算待收金额，请核对后重新登记'

/**
 * Creates the order, once, at the first confirmation, and registers its payments.
 * As soon as the order exists, the back-end's amounts replace the preview.
 */
export function useCheckout(options: CheckoutOptions) {
  const { state, messages, payments = { recordOrderPayment, getOrderPaymentState } } = options
  const { createdOrder, paymentOrderId } = state
  const creation = useOrderCreation(options)
  const registration = paymentRegistration(payments)
  /** The screen can be left during a request, as when the login ends. Then reminders tell how the order stands. */
  const isLeft = useIsLeft()

  const paymentDrawer = ref(false)
  const submitting = ref(false)
  /** Cents: of the basket at first, then of the order as the back-end has priced it. */
  const paymentSnapshot = shallowRef({ subtotal: 0, discount: 0, payable: 0 })
  const paymentPaidCents = ref(0)
  /** Tells that the amount due isn't the one that the customer was told; empty while it is. */
  const dueChangeText = ref('')
  const successfulPayments = shallowRef<OrderPayment[] | null>(null)
  /** For whom the drawer was opened last. Undefined once their order is settled. */
  let lastPayer: ReturnType<typeof orderCustomer> | undefined

  const paymentBalanceDueCents = computed(() => Math.max(0, paymentSnapshot.value.payable - paymentPaidCents.value))
  const paymentNoCollectionDue = computed(() => paymentBalanceDueCents.value === 0)
  const paymentCoveredByEntitlement = computed(() => paymentNoCollectionDue.value && paymentPaidCents.value > 0)
  const pendingPayments = computed(() => registration.pendingPayments(paymentOrderId.value))
  /**
   * The payments that were sent may still be booked. Until that is over, the order can't be left unpaid: its customer
   * would pay again at the order desk.
   */
  const pendingMayBeBooked = computed(() => registration.mayStillBeBooked(paymentOrderId.value))

  const stage = computed<CheckoutStage>(() => {
    if (successfulPayments.value) return 'settled'
    if (pendingPayments.value) return 'pending'
    if (createdOrder.value) return 'created'
    return paymentDrawer.value ? 'entering' : 'closed'
  })
  const isOpenOrder = computed(() => stage.value === 'created' || stage.value === 'pending')
  const locked = computed(() => submitting.value || (stage.value !== 'entering' && stage.value !== 'created'))

  const entry = usePaymentEntry({
    dueCents: paymentBalanceDueCents,
    member: state.member,
    locked,
    showWarning: messages.showWarning,
  })
  const paymentProposedCents = computed(() =>
    sumCents((pendingPayments.value ?? entry.enteredPayments.value).map(({ amount }) => moneyCents(amount))),
  )

  const canClose = computed(() => !submitting.value && !isOpenOrder.value)
  const canRetry = computed(() => !submitting.value && stage.value === 'pending')
  const canConfirm = computed(
    () => canRetry.value || (!locked.value && (paymentNoCollectionDue.value || paymentProposedCents.value > 0)),
  )
  const canLeaveUnpaid = computed(() => !locked.value || (canRetry.value && !pendingMayBeBooked.value))

  function openPaymentDrawer(): void {
    if (!isOpenOrder.value) {
      if (!state.items.value.length) return
      if (!state.hasCustomer.value) {
        options.chooseCustomer()
        return messages.showWarning('请先选择会员或使用散客开单')
      }
      const { subtotalCents, discountCents, payableCents, prepaidCents } = state.totals.value
      startOver({ subtotal: subtotalCents, discount: discountCents, payable: payableCents }, prepaidCents)
      const method = state.member.value ? 'BALANCE' : 'WECHAT'
      const payer = orderCustomer(state.inHand.value)
      // The drawer was closed to add a garment, for instance. Who has chosen WeChat for a member, or entered a part, expects
      // to find it there, and would take the whole amount from the balance.
      const isOther = entry.paymentMethod.value !== method || entry.paymentMode.value !== 'full'
      if (isOther && !paymentNoCollectionDue.value && lastPayer && isSameCustomer(payer, lastPayer)) {
        messages.showWarning(`已恢复为“${payTypeNames[method]}”全额收款，请核对`)
      }
      lastPayer = payer
      entry.startEntry()
      entry.paymentMethod.value = method
      void readBalance()
    }
    paymentDrawer.value = true
  }

  /** Members also top up and pay at another till, or on their phones, while their garments are counted. */
  const readBalance = () => options.refreshMember().catch(() => {})

  /** Called when the drawer has closed. */
  function resetPaymentDrawer(): void {
    if (!isOpenOrder.value) startOver({ subtotal: 0, discount: 0, payable: 0 }, 0)
  }

  function startOver(amounts: typeof paymentSnapshot.value, paidCents: number): void {
    createdOrder.value = null
    successfulPayments.value = null
    dueChangeText.value = ''
    paymentSnapshot.value = amounts
    paymentPaidCents.value = paidCents
  }

  /** Creates the order unless it exists. Answers with the amount due before, which the customer was told. */
  async function ensurePendingOrder(): Promise<number> {
    const toldCents = paymentBalanceDueCents.value
    if (createdOrder.value) return toldCents
    const order = await creation.makeOrder().catch(error => {
      // The refusal may be due to an old catalogue, from which the clerk could only choose the same again.
      if (isRefusal(error)) void options.refreshCatalog()
      throw error
    })
    paymentSnapshot.value = {
      subtotal: moneyCents(order.total_amount),
      discount: moneyCents(order.discount_amount),
      payable: moneyCents(order.payable_amount),
    }
    paymentPaidCents.value = moneyCents(order.paid_amount)
    if (paymentBalanceDueCents.value !== toldCents) {
      entry.enterAgain()
      // The catalogue's prices may be old, and the next customer would be told a wrong amount, too.
      void options.refreshCatalog()
    }
    return toldCents
  }

  /** Every failure of a step is told here. */
  async function submit(step: () => Promise<void>, textOf: (error: unknown) => string): Promise<void> {
    submitting.value = true
    try {
      if (createdOrder.value || (await creation.mayCreateOrder())) await step()
    } catch (error) {
      if (createdOrder.value) messages.tell('error', textOf(error))
      else creation.tellFailure(error, textOf(error))
    } finally {
      submitting.value = false
      remindOfOrder()
    }
  }

  /** If the screen was left with an order that isn't settled, a reminder names it once no request for it runs. */
  function remindOfOrder(): void {
    const isLeftOpen = isLeft() && isOpenOrder.value && !submitting.value
    if (isLeftOpen && createdOrder.value) creation.remindOfOpenOrder(createdOrder.value)
  }
  onScopeDispose(remindOfOrder, true)

  async function confirmCheckout(): Promise<void> {
    if (!canConfirm.value) return
    if (canRetry.value) return submit(sendPayments, paymentFailure)
    if (paymentNoCollectionDue.value) return submit(takePayments, orderFailure)
    if (entry.isBalanceShort.value) return submit(takeToppedUp, paymentFailure)
    if (entry.validatePayments(entry.enteredPayments.value)) return submit(takePayments, paymentFailure)
  }

  /** Told that the balance is too low, the customer tops it up on the phone. The next press has to know that. */
  async function takeToppedUp(): Promise<void> {
    await readBalance()
    if (!isLeft() && entry.validatePayments(entry.enteredPayments.value)) await takePayments()
  }

  /**
   * Adds one of several payments. If the balance is too low for it, the next press knows what was topped up. This one
   * doesn't wait for that, since the clerk may be typing another amount already.
   */
  function addCombinationLeg(): void {
    if (entry.isBalanceShort.value) void readBalance()
    entry.addCombinationLeg()
  }

  /** For the buttons "未付款开单" and "保留未付款订单". */
  async function createUnpaidOrder(): Promise<void> {
    if (!canLeaveUnpaid.value) return
    await submit(async () => {
      noteDueChange(await ensurePendingOrder(), '请告知顾客')
      await settleFromBooks()
    }, orderFailure)
  }

  async function takePayments(): Promise<void> {
    const toldCents = await ensurePendingOrder()
    const dueCents = paymentBalanceDueCents.value
    // The back-end may have changed the price. A payment in full follows it. A part has to be entered again, and where
    // nothing was due before, the clerk has to see the new amount first.
    const follows = entry.paymentMode.value === 'full' && toldCents > 0
    if (dueCents && dueCents !== toldCents && !follows) return messages.tell('warning', requoted)
    noteDueChange(toldCents, '请核对实收金额')
    if (!dueCents) return settleFromBooks()
    if (entry.validatePayments(entry.enteredPayments.value)) await sendPayments()
  }

  function noteDueChange(toldCents: number, advice: string): void {
    const dueCents = paymentBalanceDueCents.value
    if (dueCents === toldCents) return
    dueChangeText.value = `应收金额由 ¥${formatCents(toldCents)} 变为 ¥${formatCents(dueCents)}，${advice}`
  }

  async function sendPayments(): Promise<void> {
    // If the screen was left while the order was being created, the clerk may be taking the money at the order desk.
    if (isLeft()) {
      const { order } = await registration.readBooks(paymentOrderId.value)
      if (pendingPayments.value) return
      if (moneyCents(order.paid_amount) !== paymentPaidCents.value) return settleFromBooks()
    }
    const sent = entry.enteredPayments.value
    const result = await registration.register(paymentOrderId.value, sent)
    // The balance is read again in any case: a refusal may mean that it was lower than the counter showed.
    if (sent.some(({ pay_type }) => pay_type === 'BALANCE')) void readBalance()
    if (!result.registered) throw result.error
    settle(result.state, result.payments)
    const number = createdOrder.value?.order_no
    // The clerk hasn't seen the success panel.
    if (isLeft()) messages.remind(`订单 ${number} 已创建，收款已登记`, { number })
  }

  async function settleFromBooks(): Promise<void> {
    const books = await payments.getOrderPaymentState(paymentOrderId.value)
    settle(
      books,
      books.payments.filter(({ status }) => status === 'SUCCESS'),
    )
    if (!settlement.value) return
    const text = settlementMessage(settlement.value)
    const number = settlement.value.order.order_no
    // A reminder whose subject is the payment ends as soon as nothing is owed. If that is so already, this one gets no
    // subject, and stays until it is closed.
    const about = paymentNoCollectionDue.value ? undefined : aboutPayment(number)
    if (isLeft()) messages.remind(text, { about, number })
    else messages.tell('success', text)
  }

  /** Ends the checkout of this order. Its customer stays for the next one; its basket, remark and price change go. */
  function settle({ order }: OrderPaymentState, counted: OrderPayment[]): void {
    paymentSnapshot.value = { ...paymentSnapshot.value, payable: moneyCents(order.payable_amount) }
    paymentPaidCents.value = moneyCents(order.paid_amount)
    successfulPayments.value = counted
    lastPayer = undefined
    state.items.value = []
    state.isFormerCustomer.value = true
    state.orderRemark.value = ''
    state.manualAdjustment.value = null
    if (createdOrder.value) void creation.printPapers(createdOrder.value)
  }

  const settlement = computed<Settlement | null>(
    () =>
      createdOrder.value &&
      successfulPayments.value && {
        order: createdOrder.value,
        amounts: paymentSnapshot.value,
        paidCents: paymentPaidCents.value,
        payments: successfulPayments.value,
      },
  )

  const orderFailure = (error: unknown) => errorText(error, '开单失败')
  const paymentFailure = (error: unknown) =>
    errorText(error, '收款登记失败') +
    (createdOrder.value && !paymentNoCollectionDue.value ? '；订单已创建，请核对后重试或保留未付款订单' : '')

  const paymentResultText = computed(() => {
    // Between the order and its payment it would flash for a moment.
    if (!createdOrder.value || submitting.value) return ''
    const order = `订单 ${createdOrder.value.order_no}`
    const orLeaveUnpaid = '可重试或保留未付款订单'
    return stage.value === 'pending'
      ? `${order} 登记结果待核对，${pendingMayBeBooked.value ? '请点击重试登记' : orLeaveUnpaid}`
      : `${order} 已创建，收款尚未登记，${orLeaveUnpaid}`
  })

  return {
    stage,
    isOpenOrder,
    paymentDrawer,
    submitting,
    ...entry,
    paymentSnapshot,
    paymentPaidCents,
    paymentBalanceDueCents,
    paymentNoCollectionDue,
    paymentCoveredByEntitlement,
    paymentProposedCents,
    dueChangeText,
    paymentResultText,
    pendingPayments,
    canClose,
    canConfirm,
    canLeaveUnpaid,
    /** What the success panel shows; null before the order is settled. */
    settled: computed(() => settlement.value && settlementTexts(settlement.value)),
    openPaymentDrawer,
    resetPaymentDrawer,
    addCombinationLeg,
    confirmCheckout,
    createUnpaidOrder,
  }
}
