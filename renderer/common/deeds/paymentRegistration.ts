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

/** The subject of the reminder that the counter has left an order open: its payment and its papers are due. */
export const aboutOpenOrder = (orderNo: string) => `未完成订单 ${orderNo}`

/** The subject of reminders about an order's payment. They end when the next payment begins or nothing is owed. */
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
   * - underWay: the payments may still be booked, also where the answer was lost
   * - answered: the back-end itself has answered, with a failure. The order can be left as its books show it
   * - expired: nothing can be on its way any more. Other money can be taken instead
   */
  status: 'underWay' | 'answered' | 'expired'
}

/**
 * By order, for all screens and across logins: payments that the counter sent without an answer are still pending when
 * the clerk looks for the order at the desk.
 */
const pending = shallowReactive(new Map<number, Submission>())

/** The newest attempt for each order, whichever screen has made it. Its promise settles when the attempt has ended. */
const attempts = new Map<number, Promise<void>>()

/** Longer than any request takes. A payment that isn't in the books by then won't be booked any more. */
const longestWay = 2 * 60_000

/**
 * Registers money that was taken for an order, and never twice. Payments stay pending under their numbers, and are sent
 * again unchanged, until a try succeeds or the books hold all of them. The clerk can enter them anew after a refusal if
 * the books hold none of the numbers, or when nothing can be on its way any more.
 */
export function paymentRegistration(requests = { recordOrderPayment, getOrderPaymentState }) {
  /** The order's payments that were sent and aren't settled. `register` sends these again, whatever it is given. */
  const pendingPayments = (orderId: number) => pending.get(orderId)?.legs ?? null

  const mayStillBeBooked = (orderId: number) => pending.get(orderId)?.status === 'underWay'

  /** Reads the order's books when no payment is on its way to them: before that, they don't say what is owed. */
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
    // Without the result, which the map would keep for as long as the program runs.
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
   * Returns the pending payments as the books hold them, once they hold them all; nothing is pending any more then.
   * Payments that have expired are dropped, too, since the customer may have paid in another way, unless the books call
   * one of them pending.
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

/** Whether the back-end itself has answered: not a network that failed, nor a gateway that gave up waiting. */
const isAnswer = (error: unknown) =>
  error instanceof ApiError && error.status <= 500 && typeof error.response === 'object' && error.response !== null
