import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { effectScope } from 'vue'
import type { Member } from '../api/members'
import type { LaundryOrder, OrderCreatePayload, OrderPayment, PaymentLeg } from '../api/orders'
import { paymentRegistration } from '../common/deeds/paymentRegistration'
import { formatCents, moneyCents, sumCents } from '../common/values/money'
import { ApiError } from '../core/client'
import type { BasketItem } from './basket'
import { makeCounterState } from './counterState'
import type { PrintOutcome } from './printWarning'
import { card, member, shirtAt } from './testShop'
import { useCheckout } from './useCheckout'

const reminded = vi.hoisted((): string[] => [])
vi.mock('../common/reminders/remind', () => ({
  forget: () => {},
  sayAfterRestart: () => () => {},
  remindUntilRestart(text: string) {
    reminded.push(text)
    return { close: () => {} }
  },
}))

const lost = new ApiError('网络连接失败')
const mayExist = expect.stringMatching(/^.+：开单没有收到答复，请先到订单管理查找，勿重复开单；小票和水洗唛需补打$/)
const timedOut = new ApiError('网关超时', 504, { code: 504 }, 504)
const refused = new ApiError('余额不足', 500, { code: 500 })

/** The id of the newest counter's order. Each has its own, since payments sent for an order outlive its counter. */
let orderId = 0

/** A counter with a basket, and a back-end whose answers `next` decides. */
function counter({ items = [shirtAt('35.00')], customer = null as Member | null } = {}) {
  const id = ++orderId
  const state = makeCounterState()
  state.selectedStoreId.value = 3
  state.member.value = customer
  state.isGuest.value = !customer
  state.items.value = items
  state.orderRemark.value = '周五取'

  const said: string[] = []
  /** The subject of each reminder; undefined: it has none, and stays until it is closed. */
  const subjects: (string | undefined)[] = []
  const sent = {
    orders: [] as OrderCreatePayload[],
    legs: [] as PaymentLeg[][],
    balanceReads: 0,
    priceReads: 0,
    paidPrints: [] as string[],
  }
  const next = {
    /** The amount due as the back-end sees it; undefined: the same as in the preview. */
    payable: undefined as string | undefined,
    prepaid: '0.00',
    /** The member's balance when it is read again; without one, it can't be read. */
    balance: '',
    creation: null as Error | Promise<Error> | null,
    /** How many legs are booked before the registration fails. */
    books: 0,
    registration: null as Error | null,
    unreadable: false,
    agrees: true,
    prints: [] as PrintOutcome[] | Promise<PrintOutcome[]>,
  }
  const payments: OrderPayment[] = []
  let order: LaundryOrder | null = null
  const present = () => {
    if (!order) throw new Error('there is no order')
    return {
      order: { ...order, paid_amount: formatCents(sumCents(payments.map(p => moneyCents(p.amount)))) },
      payments,
    }
  }
  const book = (legs: PaymentLeg[]) => {
    const known = payments.map(({ payment_no }) => payment_no)
    payments.push(
      ...legs.filter(leg => !known.includes(leg.payment_no)).map(leg => ({ ...leg, status: 'SUCCESS', pay_time: 1 })),
    )
  }

  const checkout = useCheckout({
    state,
    messages: {
      showWarning: text => void said.push(text),
      tell: (_, text) => void said.push(text),
      remind(text, { about } = {}) {
        said.push(text)
        subjects.push(about)
        return { close: () => {} }
      },
      confirmed: async ({ title }) => {
        said.push(title)
        return next.agrees
      },
    },
    async createOrder(payload) {
      sent.orders.push(payload)
      if (next.creation) throw await next.creation
      const { subtotalCents, discountCents, payableCents } = state.totals.value
      if (moneyCents(next.prepaid)) book([{ pay_type: 'MARKETING_PREPAID', amount: next.prepaid, payment_no: 'CARD' }])
      order = {
        id,
        order_no: 'X9',
        item_count: payload.items.length,
        create_time: 1_772_323_500,
        total_amount: formatCents(subtotalCents),
        discount_amount: formatCents(discountCents),
        payable_amount: next.payable ?? formatCents(payableCents),
        paid_amount: next.prepaid,
      } as LaundryOrder
      return order
    },
    payments: {
      async recordOrderPayment(_, legs) {
        sent.legs.push(legs)
        if (next.registration) {
          book(legs.slice(0, next.books))
          throw next.registration
        }
        book(legs)
        return present()
      },
      async getOrderPaymentState() {
        if (next.unreadable) throw lost
        return present()
      },
    },
    async printOrder() {
      sent.paidPrints.push(present().order.paid_amount)
      return next.prints
    },
    async refreshCatalog() {
      sent.priceReads++
    },
    async refreshMember() {
      sent.balanceReads++
      if (!next.balance) throw lost
      state.member.value = { ...member, balance: next.balance }
    },
    chooseCustomer: () => void said.push('who?'),
  })
  const type = (keys: string) => [...keys].forEach(checkout.appendPaymentKey)
  return { state, checkout, said, subjects, sent, next, payments, type }
}

const numbers = (legs: PaymentLeg[] | undefined) => legs?.map(({ payment_no }) => payment_no)

describe('a checkout that goes well', () => {
  test('a guest pays everything in cash', async () => {
    const { state, checkout, said, sent } = counter()
    checkout.openPaymentDrawer()
    expect(checkout.stage.value).toBe('entering')
    checkout.selectPaymentMethod('BALANCE')
    expect(said).toEqual(['余额收款需要先选择会员'])
    checkout.selectPaymentMethod('CASH')
    await checkout.confirmCheckout()
    expect(sent.orders).toMatchObject([{ store_id: 3, remark: '周五取' }])
    expect(sent.legs).toMatchObject([[{ pay_type: 'CASH', amount: '35.00' }]])
    expect(said).toHaveLength(1)
    expect(checkout.settled.value).toMatchObject({
      title: '收款登记成功',
      amount: '¥ 35.00',
      facts: [
        ['订单号', 'X9'],
        ['衣物数量', '1 件'],
        ['本次收款', '现金'],
      ],
    })
    expect([state.items.value.length, state.orderRemark.value, state.isGuest.value]).toEqual([0, '', true])

    await checkout.confirmCheckout()
    checkout.paymentDrawer.value = false
    checkout.resetPaymentDrawer()
    await checkout.confirmCheckout()
    await checkout.createUnpaidOrder()
    expect([checkout.stage.value, state.paymentOrderId.value, sent.orders.length]).toEqual(['closed', 0, 1])
  })

  test('a member pays a part in two ways and owes the rest; the balance is read again', async () => {
    const { checkout, said, sent, type } = counter({ customer: member })
    checkout.openPaymentDrawer()
    checkout.setPaymentMode('combination')
    type('36')
    checkout.addCombinationLeg()
    expect(said).toEqual(['收款金额须大于零，且不能超过扣除权益预付后的待收金额'])
    checkout.backspacePaymentAmount()
    type('.5')
    checkout.addCombinationLeg()
    expect(checkout.paymentAmountText.value).toBe('31.50')
    checkout.selectPaymentMethod('WECHAT')
    type('20')
    expect(checkout.paymentProposedCents.value).toBe(2350)
    await checkout.confirmCheckout()
    expect(sent.legs).toMatchObject([
      [
        { pay_type: 'BALANCE', amount: '3.50' },
        { pay_type: 'WECHAT', amount: '20.00' },
      ],
    ])
    expect(checkout.settled.value).toMatchObject({ heading: '部分收款已登记', amount: '¥ 23.50' })
    expect(checkout.settled.value?.details).toContainEqual(['待收金额', '¥11.50'])
    expect(checkout.settled.value?.details).toContainEqual(['收款方式', '余额 + 微信'])
    expect(sent.balanceReads).toBe(2)
    expect(said).toHaveLength(1)
  })

  test('nothing more can be entered while the payments cover the amount', () => {
    const { checkout } = counter()
    checkout.openPaymentDrawer()
    checkout.setPaymentMode('combination')
    checkout.addCombinationLeg()
    expect([checkout.combinationFullyAllocated.value, checkout.canEnterAmount.value]).toEqual([true, false])
    checkout.removeCombinationLeg(0)
    expect([checkout.canEnterAmount.value, checkout.paymentAmountText.value]).toEqual([true, '35.00'])
  })

  test.each<{ of: string; items: BasketItem[]; prepaid?: string; message: string; heading: string }>([
    { of: 'it costs nothing', items: [shirtAt('0.00')], message: '订单 X9 已零元开单', heading: '零元开单成功' },
    {
      of: 'a card covers it',
      items: [shirtAt('30.00', { entitlement: card('20.00') })],
      prepaid: '20.00',
      message: '订单 X9 已使用营销权益开单',
      heading: '收款登记成功',
    },
  ])('an order needs no payment if $of', async ({ items, prepaid = '0.00', message, heading }) => {
    const { checkout, said, sent, next } = counter({ items, customer: member })
    next.prepaid = prepaid
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect(said).toEqual([message])
    expect(sent.legs).toEqual([])
    expect(checkout.settled.value?.heading).toBe(heading)
  })

  test('an order can be left unpaid', async () => {
    const { checkout, said } = counter()
    checkout.openPaymentDrawer()
    await checkout.createUnpaidOrder()
    expect(said).toEqual(['订单 X9 已开单，当前未付款'])
    expect(checkout.settled.value).toMatchObject({ heading: '未付款开单成功', amount: '待收 ¥ 35.00' })
  })
})

test('without garments the checkout stays closed, and without a customer the clerk is asked for one', () => {
  const { state, checkout, said } = counter({ items: [] })
  checkout.openPaymentDrawer()
  state.items.value = [shirtAt('35.00')]
  state.isGuest.value = false
  checkout.openPaymentDrawer()
  expect(said).toEqual(['who?', '请先选择会员或使用散客开单'])
  expect(checkout.stage.value).toBe('closed')
})

test('the clerk is told if the way to pay isn’t the one chosen before the drawer was closed', async () => {
  const { state, checkout, said } = counter({ customer: member })
  checkout.openPaymentDrawer()
  checkout.selectPaymentMethod('WECHAT')
  checkout.openPaymentDrawer()
  const told = '已恢复为“余额”全额收款，请核对'
  expect([checkout.paymentMethod.value, said]).toEqual(['BALANCE', [told]])
  // The same goes for a part of the amount.
  checkout.setPaymentMode('partial')
  checkout.resetPaymentDrawer()
  checkout.openPaymentDrawer()
  expect([checkout.paymentMode.value, said]).toEqual(['full', [told, told]])
  // The next order of the same customer begins anew.
  checkout.selectPaymentMethod('CASH')
  await checkout.confirmCheckout()
  checkout.resetPaymentDrawer()
  state.items.value = [shirtAt('10.00')]
  checkout.openPaymentDrawer()
  expect(said).toHaveLength(2)
})

test('a payment beyond the member’s balance is refused, until the member has topped it up', async () => {
  const { checkout, said, sent, next } = counter({ items: [shirtAt('100.01')], customer: member })
  checkout.openPaymentDrawer()
  await checkout.confirmCheckout()
  expect(said).toEqual(['会员余额不足，请调整组合金额或更换收款方式'])
  expect([sent.orders, sent.balanceReads]).toEqual([[], 2])
  next.balance = '100.00'
  checkout.setPaymentMode('combination')
  checkout.addCombinationLeg()
  expect([said.length, sent.balanceReads]).toEqual([2, 3])
  next.balance = '200.00'
  await checkout.confirmCheckout()
  expect([checkout.stage.value, said.length, sent.legs.length]).toEqual(['settled', 2, 1])
})

test('a member whose balance is overdrawn can pay in cash', async () => {
  const { checkout, sent } = counter({ customer: { ...member, balance: '-5.00' } })
  checkout.openPaymentDrawer()
  checkout.selectPaymentMethod('CASH')
  await checkout.confirmCheckout()
  expect(sent.legs).toMatchObject([[{ pay_type: 'CASH', amount: '35.00' }]])
})

describe('the order is made once', () => {
  test('refused: the next confirmation tries again, and the catalogue is read again', async () => {
    const { checkout, said, sent, next } = counter()
    checkout.openPaymentDrawer()
    next.creation = new ApiError('门店已停业', 500)
    await checkout.confirmCheckout()
    expect([checkout.stage.value, said]).toEqual(['entering', ['门店已停业']])
    next.creation = null
    await checkout.confirmCheckout()
    expect([checkout.stage.value, sent.orders.length, sent.priceReads]).toEqual(['settled', 2, 1])
  })

  test.each([lost, timedOut])('$message: it is sent again only after the clerk has looked for it', async failure => {
    const { checkout, said, sent, next } = counter()
    checkout.openPaymentDrawer()
    next.creation = failure
    await checkout.confirmCheckout()
    next.creation = null
    next.agrees = false
    await checkout.confirmCheckout()
    await checkout.createUnpaidOrder()
    expect(sent.orders).toHaveLength(1)
    next.agrees = true
    // Perhaps it was used by the order of the first try.
    next.creation = new ApiError('优惠券已使用', 400)
    await checkout.confirmCheckout()
    next.creation = null
    await checkout.confirmCheckout()
    const asked = '订单可能已创建'
    expect(said).toEqual([mayExist, asked, asked, asked, '优惠券已使用', asked])
    expect([checkout.stage.value, sent.orders.length]).toEqual(['settled', 3])
  })

  const withoutNumber = (id: number) => ({ ...member, member_id: id, mobile: '' })
  test.each<{ next: string; who: (Member | string)[]; same?: boolean; asked: boolean }>([
    { next: 'the same guest with other garments', who: ['13600000001', '13600000001'], asked: true },
    { next: 'the same garments under another number', who: ['13600000001', '13600000002'], same: true, asked: true },
    { next: 'another guest with other garments', who: ['13600000001', '13600000002'], asked: false },
    { next: 'the same member with other garments', who: [withoutNumber(8), withoutNumber(8)], asked: true },
    { next: 'another member, none having a number', who: [withoutNumber(8), withoutNumber(9)], asked: false },
  ])('answer lost, then $next: asked $asked', async ({ who: [first, second], same, asked }) => {
    const { state, checkout, said, next } = counter()
    const serve = (customer: Member | string = '') => {
      state.member.value = typeof customer === 'string' ? null : customer
      state.guestMobile.value = typeof customer === 'string' ? customer : ''
    }
    serve(first)
    next.creation = lost
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    next.creation = null
    serve(second)
    if (!same) state.items.value = [shirtAt('20.00')]
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect(said).toEqual([mayExist, ...(asked ? ['订单可能已创建'] : [])])
  })

  test.each([
    { answer: 'lost', first: lost, reads: [mayExist] },
    { answer: 'still to come', first: new Promise<Error>(() => {}), reads: [] },
  ])('answer $answer and the screen left: the clerk is asked at the next visit', async ({ first, reads }) => {
    const visits = [first, null].map(creation => {
      const visit = counter()
      visit.state.guestMobile.value = '13600000003'
      visit.next.creation = creation
      visit.checkout.openPaymentDrawer()
      return visit
    })
    for (const { checkout } of visits) {
      await Promise.race([checkout.confirmCheckout(), new Promise(done => setTimeout(done))])
    }
    expect(visits.map(({ said }) => said)).toEqual([reads, ['订单可能已创建']])
  })

  test('a second click while it is being created does nothing', async () => {
    const { checkout, sent } = counter()
    checkout.openPaymentDrawer()
    await Promise.all([checkout.confirmCheckout(), checkout.confirmCheckout(), checkout.createUnpaidOrder()])
    expect([sent.orders.length, sent.legs.length]).toEqual([1, 1])
  })

  test('its papers are printed after the payment is booked, and the clerk is told if that fails', async () => {
    const { checkout, said, sent, next } = counter()
    next.registration = refused
    next.prints = [
      { attempted: true, success: false, message: '缺纸' },
      { attempted: false, success: true, message: '尚未配置打印机' },
    ]
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect([checkout.stage.value, sent.paidPrints]).toEqual(['created', []])
    next.registration = null
    await checkout.confirmCheckout()
    expect([checkout.stage.value, sent.paidPrints]).toEqual(['settled', ['35.00']])
    await vi.waitUntil(() => said.at(-1) === '订单已创建，但自动打印失败：缺纸（订单 X9）')
  })
})

test('a printer that hangs doesn’t hold up the clerk, who is told of it, also when closing the window', async () => {
  vi.useFakeTimers()
  const { checkout, said, next } = counter()
  let end: (outcomes: PrintOutcome[]) => void = () => {}
  next.prints = new Promise(resolve => (end = resolve))
  checkout.openPaymentDrawer()
  await checkout.confirmCheckout()
  expect([checkout.stage.value, said]).toEqual(['settled', []])
  expect(globalThis.lostByLeaving).toBe('订单 X9 的小票和水洗唛正在打印。')
  await vi.advanceTimersByTimeAsync(10_000)
  vi.useRealTimers()
  expect(reminded).toEqual(['订单 X9 打印尚未完成，纸张可能稍后打出，请先查看打印机，勿重复打印'])
  end([])
  await vi.waitUntil(() => !globalThis.lostByLeaving)
})

describe('the back-end prices the order anew', () => {
  const requoted = '服务端已按权益或优惠券规则重算待收金额，请核对后重新登记'

  const changedTo = (payable: string) => `应收金额由 ¥35.00 变为 ¥${payable}，请核对实收金额`

  test.each(['33.00', '38.00'])(
    'to %s: a payment in full follows with the same click, and the clerk is told',
    async due => {
      const { checkout, said, sent, next } = counter()
      next.payable = due
      checkout.openPaymentDrawer()
      await checkout.confirmCheckout()
      expect(sent.legs).toMatchObject([[{ pay_type: 'WECHAT', amount: due }]])
      expect([checkout.stage.value, said, checkout.dueChangeText.value]).toEqual(['settled', [], changedTo(due)])
    },
  )

  test('to more than the member’s balance: the same order can be paid in another way', async () => {
    const { checkout, said, sent, next } = counter({ customer: member })
    next.payable = '100.01'
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect([checkout.stage.value, sent.legs]).toEqual(['created', []])
    expect(said).toEqual(['会员余额不足，请调整组合金额或更换收款方式'])
    checkout.selectPaymentMethod('CASH')
    await checkout.confirmCheckout()
    expect([checkout.stage.value, sent.orders.length]).toEqual(['settled', 1])
    expect(sent.legs).toMatchObject([[{ pay_type: 'CASH', amount: '100.01' }]])
  })

  test('to nothing: no payment is registered, even if the order can’t be read at first', async () => {
    const { checkout, said, sent, next } = counter()
    Object.assign(next, { payable: '0.00', unreadable: true })
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect([checkout.stage.value, said]).toEqual(['created', ['网络连接失败']])
    next.unreadable = false
    await checkout.confirmCheckout()
    expect([sent.orders.length, sent.legs, said.at(-1)]).toEqual([1, [], '订单 X9 已零元开单'])
  })

  test('a partial payment has to be entered again', async () => {
    const { checkout, said, sent, next, type } = counter()
    next.payable = '33.00'
    checkout.openPaymentDrawer()
    checkout.setPaymentMode('partial')
    type('10')
    await checkout.confirmCheckout()
    expect([checkout.stage.value, said, sent.legs]).toEqual(['created', [requoted], []])
    expect([checkout.paymentAmountText.value, checkout.paymentBalanceDueCents.value]).toEqual(['0.00', 3300])
    type('10')
    await checkout.confirmCheckout()
    expect([checkout.stage.value, sent.orders.length]).toEqual(['settled', 1])
  })

  test('for an order to be left unpaid: the clerk is told, and can still take the new amount', async () => {
    const { checkout, sent, next } = counter()
    Object.assign(next, { payable: '38.00', unreadable: true })
    checkout.openPaymentDrawer()
    await checkout.createUnpaidOrder()
    expect([checkout.stage.value, checkout.dueChangeText.value]).toEqual([
      'created',
      '应收金额由 ¥35.00 变为 ¥38.00，请告知顾客',
    ])
    await checkout.confirmCheckout()
    expect(sent.legs).toMatchObject([[{ amount: '38.00' }]])
  })

  test('from nothing to an amount: the clerk is told, and can take it', async () => {
    const { checkout, said, sent, next } = counter({ items: [shirtAt('0.00')] })
    next.payable = '12.00'
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect([checkout.stage.value, said, checkout.canClose.value]).toEqual(['created', [requoted], false])
    await checkout.confirmCheckout()
    expect(sent.legs).toMatchObject([[{ pay_type: 'WECHAT', amount: '12.00' }]])
  })
})

describe('a registration that fails', () => {
  const suffix = '；订单已创建，请核对后重试或保留未付款订单'

  test('refused: the payment can be entered anew, under another number', async () => {
    const { checkout, said, sent, next } = counter({ customer: member })
    next.registration = refused
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect([checkout.stage.value, said]).toEqual(['created', [`余额不足${suffix}`]])
    next.registration = null
    checkout.selectPaymentMethod('CASH')
    await checkout.confirmCheckout()
    expect(sent.legs[1]).toMatchObject([{ pay_type: 'CASH', amount: '35.00' }])
    // The balance was lower than the counter had shown, and is read again.
    expect(sent.balanceReads).toBe(2)
    expect(numbers(sent.legs[1])).not.toEqual(numbers(sent.legs[0]))
    expect(sent.orders).toHaveLength(1)
  })

  test('answer lost, but the payment is booked: it succeeds', async () => {
    const { checkout, said, next } = counter()
    Object.assign(next, { registration: lost, books: 1 })
    checkout.openPaymentDrawer()
    await checkout.confirmCheckout()
    expect([checkout.stage.value, said]).toEqual(['settled', []])
  })

  test.each([
    { failure: lost, unreadable: true, books: 1 },
    { failure: timedOut, unreadable: false, books: 0 },
  ])(
    '$failure.message, and nothing found booked: only the same payment can be sent again',
    async ({ failure, ...happens }) => {
      vi.useFakeTimers()
      onTestFinished(() => void vi.useRealTimers())
      const { checkout, said, sent, next, payments } = counter()
      Object.assign(next, { registration: failure, ...happens })
      checkout.openPaymentDrawer()
      await checkout.confirmCheckout()
      expect([checkout.stage.value, said]).toEqual(['pending', [failure.message + suffix]])
      expect(checkout.paymentResultText.value).toBe('订单 X9 登记结果待核对，请点击重试登记')
      expect([checkout.canChooseMethod.value, checkout.canLeaveUnpaid.value, checkout.canClose.value]).toEqual([
        false,
        false,
        false,
      ])
      // Two minutes later the customer may have paid otherwise.
      vi.advanceTimersByTime(120_000)
      expect(checkout.canLeaveUnpaid.value).toBe(true)
      expect(checkout.paymentResultText.value).toContain('待核对，可重试或保留未付款订单')
      Object.assign(next, { registration: null, unreadable: false })
      await checkout.confirmCheckout()
      expect(numbers(sent.legs[1])).toEqual(numbers(sent.legs[0]))
      expect([checkout.stage.value, payments.length]).toEqual(['settled', 1])
    },
  )

  test('one of two booked, the other refused for good: what is booked counts, the rest stays due', async () => {
    const { checkout, said, sent, next, type } = counter({ customer: member })
    Object.assign(next, { registration: refused, books: 1 })
    checkout.openPaymentDrawer()
    checkout.setPaymentMode('combination')
    checkout.selectPaymentMethod('CASH')
    type('15')
    checkout.addCombinationLeg()
    checkout.selectPaymentMethod('BALANCE')
    await checkout.confirmCheckout()
    await checkout.confirmCheckout()
    expect(numbers(sent.legs[1])).toEqual(numbers(sent.legs[0]))
    expect([checkout.stage.value, checkout.canLeaveUnpaid.value]).toEqual(['pending', true])
    await checkout.createUnpaidOrder()
    expect(said.at(-1)).toBe('订单 X9 已开单，已收 ¥15.00，待收 ¥20.00')
    expect(checkout.settled.value).toMatchObject({ heading: '部分收款已登记', amount: '¥ 15.00' })
  })

  test.each(['before', 'after'])(
    'the login ends %s it fails: a reminder names the order that is still open',
    async when => {
      const scope = effectScope()
      const { checkout, said, next } = scope.run(counter) as ReturnType<typeof counter>
      next.registration = new ApiError('登录已失效', 401, { code: 401 })
      checkout.openPaymentDrawer()
      const confirmed = checkout.confirmCheckout()
      if (when === 'before') scope.stop()
      await confirmed
      scope.stop()
      expect(said).toEqual([
        `登录已失效${suffix}`,
        '订单 X9 已创建，收款未完成登记。请到订单管理核对后补登收款，勿重复开单；小票和水洗唛需补打',
      ])
    },
  )

  test.each([
    { does: 'confirmCheckout', creation: null, reads: '订单 X9 已创建，收款已登记' },
    { does: 'createUnpaidOrder', creation: null, reads: '订单 X9 已开单，当前未付款' },
    { does: 'createUnpaidOrder', creation: refused, reads: '散客：未开单，余额不足' },
  ] as const)('the screen is left before $does ends: the clerk reads “$reads”', async ({ does, creation, reads }) => {
    const scope = effectScope()
    const { checkout, said, next } = scope.run(counter) as ReturnType<typeof counter>
    next.creation = creation
    checkout.openPaymentDrawer()
    const done = checkout[does]()
    scope.stop()
    await done
    expect(said).toEqual([reads])
  })

  test.each([
    { prepaid: '35.00', about: undefined },
    { prepaid: '5.00', about: '订单 X9 收款' },
  ])(
    'left with ¥$prepaid of ¥35.00 paid by a card: a payment can end the reminder only if one is due',
    async ({ prepaid, about }) => {
      const scope = effectScope()
      const { checkout, subjects, next } = scope.run(counter) as ReturnType<typeof counter>
      next.prepaid = prepaid
      checkout.openPaymentDrawer()
      const done = checkout.createUnpaidOrder()
      scope.stop()
      await done
      expect(subjects).toEqual([about])
    },
  )

  test.each([
    { how: 'booked', reads: '已开单，已收 ¥10.00，待收 ¥25.00' },
    { how: 'lost', reads: '已创建，收款未完成登记' },
  ])(
    'the screen is left before the order exists, and the order desk’s payment is $how: the counter sends none',
    async ({ how, reads }) => {
      const scope = effectScope()
      const { checkout, said, sent, payments, type } = scope.run(counter) as ReturnType<typeof counter>
      checkout.openPaymentDrawer()
      checkout.setPaymentMode('partial')
      type('10')
      const done = checkout.confirmCheckout()
      scope.stop()
      const desk = paymentRegistration({
        async recordOrderPayment(_, legs) {
          if (how === 'lost') throw lost
          payments.push(...legs.map(leg => ({ ...leg, status: 'SUCCESS', pay_time: 1 })))
          return { order: {} as LaundryOrder, payments }
        },
        getOrderPaymentState: () => Promise.reject(lost),
      })
      void desk.register(orderId, [{ pay_type: 'CASH', amount: '10.00' }])
      await done
      expect(sent.legs).toEqual([])
      expect(said).toEqual([expect.stringContaining(reads)])
    },
  )

  test('an order to be left unpaid can’t be read: that can be tried again', async () => {
    const { checkout, said, sent, next } = counter()
    next.unreadable = true
    checkout.openPaymentDrawer()
    await checkout.createUnpaidOrder()
    checkout.resetPaymentDrawer()
    expect([checkout.stage.value, said]).toEqual(['created', ['网络连接失败']])
    next.unreadable = false
    await checkout.createUnpaidOrder()
    expect([checkout.stage.value, sent.orders.length]).toEqual(['settled', 1])
  })
})

/** Chooses by chance, but the same at every run. */
function dice(seed: number) {
  let last = seed
  return <T>(...choices: T[]) => {
    last = (last * 48_271) % 2_147_483_647
    return choices[last % choices.length] as T
  }
}

test('whatever fails and whatever is pressed, nothing is paid twice, and the order can be settled', async () => {
  const calm = { creation: null, registration: null, unreadable: false, payable: undefined }
  for (let day = 1; day <= 1000; day++) {
    const oneOf = dice(day)
    const { checkout, said, next, payments, type } = counter({ customer: member })
    const presses = [
      checkout.confirmCheckout,
      checkout.confirmCheckout,
      checkout.createUnpaidOrder,
      checkout.addCombinationLeg,
      () => checkout.setPaymentMode(oneOf('partial', 'combination', 'full')),
      () => checkout.selectPaymentMethod(oneOf('CASH', 'WECHAT')),
      () => type(oneOf('9', '10')),
    ]
    checkout.openPaymentDrawer()
    checkout.setPaymentMode(oneOf('full', 'combination'))
    type('10')
    checkout.addCombinationLeg()
    for (let step = 0; step < 15; step++) {
      Object.assign(next, {
        creation: oneOf(null, refused, lost),
        payable: oneOf(undefined, '38.00', '20.00', '0.00'),
        registration: oneOf(null, refused, lost),
        books: oneOf(0, 1, 2),
        unreadable: oneOf(true, false),
      })
      await oneOf(...presses)()
    }
    Object.assign(next, calm)
    if (checkout.stage.value === 'pending') await checkout.confirmCheckout()
    if (checkout.stage.value !== 'settled') await checkout.createUnpaidOrder()

    const paid = sumCents(payments.map(({ amount }) => moneyCents(amount)))
    const { payable } = checkout.paymentSnapshot.value
    expect([day, checkout.stage.value, checkout.paymentPaidCents.value], said.join('\n')).toEqual([
      day,
      'settled',
      paid,
    ])
    expect(paid, `day ${day}`).toBeLessThanOrEqual(payable)
  }
})
