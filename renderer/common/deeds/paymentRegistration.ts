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
    }

/** Payments that were sent for an order and aren't settled. */
interface Submission {
  legs: readonly PaymentLeg[]
  /**
   * - underWay: they may still be booked, also where the answer was lost
   * - answered: the back-end has had its last word. The order can be left with what the books hold
   * - expired: nothing can be on its way any more. Other money can be taken in their place
   */
  status: 'underWay' | 'answered' | 'expired'
}

/**
 * By order, for all screens: what the counter sent without an answer is still pending when the clerk looks for the order
 * at the desk, also after another login.
 */
const pending = shallowReactive(new Map<number, Submission>())

/** When the last attempt for each order ends, whichever screen has made it. */
const attempts = new Map<number, Promise<void>>()

/** No request is on its way for so long. What the books don't hold by then won't come any more. */
const longestWay = 2 * 60_000

/**
 * Registers money that was taken for an order, and never twice. What was sent stays pending under its numbers, and is
 * sent again just so, until the books hold all of it. The clerk is free to enter the payments anew after a refusal if the
 * books hold none of the numbers, and when nothing can be on its way any more.
 */
export function paymentRegistration(requests = { recordOrderPayment, getOrderPaymentState }) {
  /** What was sent for the order and isn't settled; `register` sends it again, whatever it is given. */
  const pendingPayments = (orderId: number) => pending.get(orderId)?.legs ?? null

  const mayStillBeBooked = (orderId: number) => pending.get(orderId)?.status === 'underWay'

  /** The order's books, once nothing is on its way to them any more: before, they don't say what is owed. */
  async function readBooks(orderId: number): Promise<OrderPaymentState> {
    const last = attempts.get(orderId)
    await last
    const state = await requests.getOrderPaymentState(orderId)
    return attempts.get(orderId) === last ? state : readBooks(orderId)
  }

  function register(orderId: number, entries: readonly PaymentEntry[], scene?: PayScene): Promise<RegistrationResult> {
    const legs = pendingPayments(orderId) ?? entries.map(entry => ({ ...entry, payment_no: requestNumber('POS') }))
    const sent = shallowReactive<Submission>({ legs, status: 'underWay' })
    pending.set(orderId, sent)
    const result = send(orderId, sent, scene)
    // Without the result, which would be kept for as long as the program runs.
    const end = result.then(() => {})
    attempts.set(orderId, end)
    return result
  }

  async function send(orderId: number, sent: Submission, scene?: PayScene): Promise<RegistrationResult> {
    try {
      const state = await requests.recordOrderPayment(orderId, [...sent.legs], scene)
      const payments = booked(sent.legs, state)
      pending.delete(orderId)
      return { registered: true, state, payments }
    } catch (error) {
      const result = await askBooks(orderId, sent, error)
      setTimeout(() => (sent.status = 'expired'), longestWay)
      return result
    }
  }

  /** A failure doesn't say whether the payments were booked: the books do. */
  async function askBooks(orderId: number, sent: Submission, error: unknown): Promise<RegistrationResult> {
    const state = await requests.getOrderPaymentState(orderId).catch(() => undefined)
    if (!state) return { registered: false, error }
    const payments = settle(orderId, state)
    if (payments) return { registered: true, state, payments }
    if (isAnswer(error)) sent.status = 'answered'
    if (isRefusal(error) && !state.payments.some(payment => isOneOf(sent.legs, payment))) pending.delete(orderId)
    return { registered: false, error, state }
  }

  /**
   * The pending payments as the books hold them, once they hold them all; nothing is pending then. Neither is it when the
   * rest has expired: the customer may have paid otherwise since.
   */
  function settle(orderId: number, state: OrderPaymentState): OrderPayment[] | null {
    const sent = pending.get(orderId)
    if (!sent) return null
    const payments = booked(sent.legs, state)
    const areBooked = sent.legs.every(leg => payments.some(payment => payment.payment_no === leg.payment_no))
    const areUndecided = state.payments.some(payment => payment.status === 'PENDING' && isOneOf(sent.legs, payment))
    if (areBooked || (sent.status === 'expired' && !areUndecided)) pending.delete(orderId)
    return areBooked ? payments : null
  }

  return { pendingPayments, mayStillBeBooked, readBooks, register, settle }
}

const isOneOf = (legs: readonly PaymentLeg[], { payment_no }: OrderPayment) =>
  legs.some(leg => leg.payment_no === payment_no)

const booked = (legs: readonly PaymentLeg[], { payments }: OrderPaymentState) =>
  payments.filter(payment => payment.status === 'SUCCESS' && isOneOf(legs, payment))

/** An answer of the back-end itself, not of the network on the way to it, nor of a gateway that gave up waiting. */
const isAnswer = (error: unknown) =>
  error instanceof ApiError && error.status <= 500 && typeof error.response === 'object' && error.response !== null
