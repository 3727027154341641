import { afterEach, expect, test, vi } from 'vitest'
import type { LaundryOrder, OrderPayment, PaymentLeg, PayScene } from '../../api/orders'
import { ApiError } from '../../core/client'
import { paymentRegistration, type PaymentEntry } from './paymentRegistration'

const cash = { pay_type: 'CASH', amount: '10.00' } satisfies PaymentEntry
const balance = { pay_type: 'BALANCE', amount: '5.00' } satisfies PaymentEntry
const refused = new ApiError('余额不足', 500, { code: 500, msg: '余额不足' })
const lost = new ApiError('网络连接失败')
/** A gateway's answer, while the back-end may still be working on the request. */
const timedOut = new ApiError('网关超时', 504, { code: 504, msg: '网关超时' }, 504)
const refusedWithoutCode = new ApiError('余额不足', 0, { code: 0, msg: '余额不足' })

/** A back-end that books some of the payments it is sent, each number once, and then answers or fails. */
function makeTill() {
  const books: OrderPayment[] = []
  const sent: PaymentLeg[][] = []
  const scenes: (PayScene | undefined)[] = []
  const next = { books: Infinity, status: 'SUCCESS', failure: null as Error | null, unreadable: false, mute: false }
  const order = {} as LaundryOrder
  const registration = paymentRegistration({
    async recordOrderPayment(_orderId, legs, scene) {
      sent.push(legs)
      scenes.push(scene)
      const known = new Set(books.map(({ payment_no }) => payment_no))
      for (const leg of legs.slice(0, next.books)) {
        if (!known.has(leg.payment_no)) books.push({ ...leg, status: next.status, pay_time: 1 })
      }
      if (next.failure) throw next.failure
      return next.mute ? (null as never) : { order, payments: books }
    },
    async getOrderPaymentState() {
      if (next.unreadable) throw lost
      return { order, payments: [...books] }
    },
  })
  return { registration, books, sent, scenes, next }
}

test.each([
  { happens: 'refused, nothing booked', failure: refused, books: 0, registered: false, kept: false },
  { happens: 'refused, one of two booked', failure: refused, books: 1, registered: false, kept: true },
  { happens: 'refused, but both booked', failure: refused, books: 2, registered: true, kept: false },
  {
    happens: 'refused, booked as undecided',
    failure: refused,
    books: 2,
    status: 'PENDING',
    registered: false,
    kept: true,
  },
  {
    happens: 'refused, the books unreadable',
    failure: refused,
    books: 0,
    unreadable: true,
    registered: false,
    kept: true,
  },
  {
    happens: 'refused with the code of a lost answer',
    failure: refusedWithoutCode,
    books: 0,
    registered: false,
    kept: true,
  },
  { happens: 'timed out on the way, nothing booked yet', failure: timedOut, books: 0, registered: false, kept: true },
  { happens: 'the answer lost, nothing booked yet', failure: lost, books: 0, registered: false, kept: true },
  { happens: 'the answer lost, both booked', failure: lost, books: 2, registered: true, kept: false },
  {
    happens: 'the answer lost, the books unreadable',
    failure: lost,
    books: 2,
    unreadable: true,
    registered: false,
    kept: true,
  },
  { happens: 'a broken answer', failure: new TypeError('x'), books: 0, registered: false, kept: true },
  { happens: 'an answer that says nothing, both booked', mute: true, books: 2, registered: true, kept: false },
  {
    happens: 'an answer that says nothing, the books unreadable',
    mute: true,
    books: 2,
    unreadable: true,
    registered: false,
    kept: true,
  },
])('$happens: registered $registered, numbers kept $kept', async ({ registered, kept, ...happens }) => {
  const { registration, sent, books, next } = makeTill()
  Object.assign(next, happens)
  const result = await registration.register(1, [cash, balance])
  expect(result.registered).toBe(registered)
  expect(registration.pendingPayments(1)).toEqual(kept ? sent[0] : null)

  if (registered) return
  // The second try goes through, and each payment is in the books once.
  Object.assign(next, { books: Infinity, status: 'SUCCESS', failure: null, unreadable: false, mute: false })
  expect(await registration.register(1, [cash, balance])).toMatchObject({ registered: true })
  expect(sent[1]!.map(leg => leg.payment_no === sent[0]![sent[1]!.indexOf(leg)]!.payment_no)).toEqual([kept, kept])
  expect(books.map(({ pay_type }) => pay_type)).toEqual(['CASH', 'BALANCE'])
  expect(registration.pendingPayments(1)).toBeNull()
})

test('numbers are made once for each payment, in the given scene', async () => {
  const { registration, sent, scenes } = makeTill()
  await registration.register(1, [cash, cash], 'PICKUP')
  await registration.register(1, [cash])
  const numbers = sent.flat().map(leg => leg.payment_no)
  expect(new Set(numbers).size).toBe(3)
  expect(numbers.every(number => /^POS[0-9a-f]{32}$/.test(number))).toBe(true)
  expect(scenes).toEqual(['PICKUP', undefined])
})

test('only the payments just sent are reported, not those that were there before', async () => {
  const { registration, books } = makeTill()
  books.push({ payment_no: 'CARD1', pay_type: 'MARKETING_PREPAID', amount: '20.00', status: 'SUCCESS', pay_time: 1 })
  expect(await registration.register(1, [cash])).toMatchObject({ payments: [{ pay_type: 'CASH' }] })
})

test('pending payments of one order wait while another order is paid, and are settled by the books', async () => {
  const { registration, next, books } = makeTill()
  Object.assign(next, { failure: lost, unreadable: true })
  await registration.register(1, [cash])
  Object.assign(next, { failure: null })
  await registration.register(2, [balance])
  expect(registration.pendingPayments(1)).toHaveLength(1)
  expect(registration.settle(1, { order: {} as LaundryOrder, payments: [] })).toBeNull()
  expect(registration.settle(1, { order: {} as LaundryOrder, payments: books })).toMatchObject([{ pay_type: 'CASH' }])
  expect(registration.pendingPayments(1)).toBeNull()
})

afterEach(() => void vi.useRealTimers())

test.each([
  { happens: 'lost on its way', books: 0, isFree: true },
  { happens: 'booked by half', books: 1, isFree: true },
  { happens: 'undecided', books: 2, status: 'PENDING', isFree: false },
])('what is $happens can be paid otherwise after a while: $isFree', async ({ isFree, ...happens }) => {
  vi.useFakeTimers()
  const { registration, next, books } = makeTill()
  Object.assign(next, { failure: lost, ...happens })
  const isPendingAfter = (seconds: number) => {
    vi.advanceTimersByTime(seconds * 1000)
    expect(registration.settle(1, { order: {} as LaundryOrder, payments: books })).toBeNull()
    return registration.pendingPayments(1) !== null
  }
  await registration.register(1, [cash, balance])
  vi.setSystemTime(Date.now() + 3600_000)
  expect(isPendingAfter(100)).toBe(true)
  // Sent again, however late, the payment may still arrive.
  vi.advanceTimersByTime(100_000)
  await registration.register(1, [cash, balance])
  expect(isPendingAfter(100)).toBe(true)
  expect(isPendingAfter(30)).toBe(!isFree)
})

test('payments that the counter sent without an answer are sent again unchanged from the order desk', async () => {
  const counter = makeTill()
  Object.assign(counter.next, { failure: lost, books: 0 })
  await counter.registration.register(9, [cash])
  const desk = makeTill()
  expect(await desk.registration.register(9, [balance])).toMatchObject({ registered: true })
  expect(desk.sent).toEqual(counter.sent)
})

test('books that were read while a payment was on its way are read again', async () => {
  const desk = makeTill()
  const counter = paymentRegistration({
    recordOrderPayment: vi.fn(),
    async getOrderPaymentState() {
      const payments = [...desk.books]
      if (!payments.length) await desk.registration.register(10, [cash])
      return { order: {} as LaundryOrder, payments }
    },
  })
  expect((await counter.readBooks(10)).payments).toHaveLength(1)
})
