import { shallowReactive } from 'vue'
import {
  getOrderPaymentState,
  recordOrderPayment,
  type OrderPayment,
  type OrderPaymentState,
  type PaymentLeg,
  type PayScene,
} from '../../api/orders'
import { ApiError, isRefusal } from '../../core/client'
import { requestNumber } from './requestNumber'

/** A payment as the clerk entered it; it gets its number when it is first sent. */
export type PaymentEntry = Omit<PaymentLeg, 'payment_no'>

/** Under this the reminder of an order is kept that the counter has left open: its payment and its papers are due. */
export const aboutOpenOrder = (orderNo: string) => `未完成订单 ${orderNo}`

/** And under this what is said of its payment, until the next one begins or nothing is owed. */
export const aboutPayment = (orderNo: string) => `订单 ${orderNo} 收款`

export type RegistrationResult =
  | { registered: true; state: OrderPaymentState; payments: OrderPayment[] }
  | {
      registered: false
      error: unknown
      /** The order's books after the failure, unless they couldn't be read either. */
      state?: OrderPaymentState
      /** The back-end had answered before they were read: nothing more will come of what was sent. */
      conclusive: boolean
    }

/**
 * By order. What the counter sent without an answer is still pending when the clerk looks for the order at the desk,
 * also after another login.
 */
const sentAnywhere = shallowReactive(new Map<number, readonly PaymentLeg[]>())

/** When the last attempt for each order ends, whichever screen has made it. */
const attempts = new Map<number, Promise<void>>()

/** When the last attempt with these payments ended without an outcome, by a clock that nobody sets. */
const endedAt = new WeakMap<readonly PaymentLeg[], number>()
/** No request is on its way for so long. What the books don't hold by then won't come any more. */
export const longestWay = 2 * 60_000

/**
 * Registers money that was taken for an order, and never twice. What was sent stays pending under its numbers, and is
 * sent again just so, until the books hold all of it. The clerk is free to enter the payments anew after a refusal if the
 * books hold none of the numbers, and when nothing can be on its way any more.
 */
export function paymentRegistration(requests = { recordOrderPayment, getOrderPaymentState }, pending = sentAnywhere) {
  /** What was sent for the order and isn't settled; `register` sends it again, whatever it is given. */
  const pendingPayments = (orderId: number) => pending.get(orderId) ?? null

  /** The order's books, once nothing is on its way to them any more: before, they don't say what is owed. */
  async function readBooks(orderId: number): Promise<OrderPaymentState> {
    const last = attempts.get(orderId)
    await last
    const state = await requests.getOrderPaymentState(orderId)
    return attempts.get(orderId) === last ? state : readBooks(orderId)
  }

  function register(orderId: number, entries: readonly PaymentEntry[], scene?: PayScene): Promise<RegistrationResult> {
    const legs = pending.get(orderId) ?? entries.map(entry => ({ ...entry, payment_no: requestNumber('POS') }))
    pending.set(orderId, legs)
    endedAt.delete(legs)
    const attempt = send(orderId, legs, scene)
    // Its result would be kept for as long as the program runs.
    const end = attempt.then(() => {})
    attempts.set(orderId, end)
    return attempt
  }

  async function send(orderId: number, legs: readonly PaymentLeg[], scene?: PayScene): Promise<RegistrationResult> {
    try {
      const state = await requests.recordOrderPayment(orderId, [...legs], scene)
      const payments = booked(legs, state)
      pending.delete(orderId)
      return { registered: true, state, payments }
    } catch (error) {
      const result = await reconcile(orderId, legs, error)
      endedAt.set(legs, performance.now())
      return result
    }
  }

  async function reconcile(orderId: number, legs: readonly PaymentLeg[], error: unknown): Promise<RegistrationResult> {
    const state = await requests.getOrderPaymentState(orderId).catch(() => undefined)
    if (!state) return { registered: false, error, conclusive: false }
    const payments = settle(orderId, state)
    if (payments) return { registered: true, state, payments }
    if (isRefusal(error) && !state.payments.some(payment => isOneOf(legs, payment))) pending.delete(orderId)
    return { registered: false, error, state, conclusive: isAnswer(error) }
  }

  /**
   * The pending payments as the books hold them, once they hold them all; nothing is pending then. Neither is it when the
   * rest was lost on its way: the customer may have paid otherwise since.
   */
  function settle(orderId: number, state: OrderPaymentState): OrderPayment[] | null {
    const legs = pending.get(orderId)
    if (!legs) return null
    const payments = booked(legs, state)
    const areBooked = legs.every(leg => payments.some(payment => payment.payment_no === leg.payment_no))
    const isLost =
      performance.now() - (endedAt.get(legs) ?? Infinity) > longestWay &&
      !state.payments.some(payment => payment.status === 'PENDING' && isOneOf(legs, payment))
    if (areBooked || isLost) pending.delete(orderId)
    return areBooked ? payments : null
  }

  return { pendingPayments, readBooks, register, settle }
}

const isOneOf = (legs: readonly PaymentLeg[], { payment_no }: OrderPayment) =>
  legs.some(leg => leg.payment_no === payment_no)

const booked = (legs: readonly PaymentLeg[], { payments }: OrderPaymentState) =>
  payments.filter(payment => payment.status === 'SUCCESS' && isOneOf(legs, payment))

/** An answer of the back-end itself, not of the network on the way to it, nor of a gateway that gave up waiting. */
const isAnswer = (error: unknown) =>
  error instanceof ApiError && error.status <= 500 && typeof error.response === 'object' && error.response !== null
