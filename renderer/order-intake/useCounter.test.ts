// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createApp, defineComponent, h, nextTick } from 'vue'
import { createMemoryHistory, createRouter } from 'vue-router'
import { getEligibleMarketingEntitlements, getOrderCatalog, type OrderCatalog } from '../api/catalogue'
import { convertHold, getHold, saveHold, type OrderHold } from '../api/holds'
import { getMemberInfo } from '../api/members'
import { getOrderSettings } from '../api/orderSettings'
import { getAccessibleStores, type AccessibleStore } from '../api/stores'
import { reminderLines } from '../common/reminders/remind'
import { ApiError } from '../core/client'
import { useAuthStore } from '../core/useAuthStore'
import { usePermissionStore } from '../core/usePermissionStore'
import { useRecharge } from './side-actions/useRecharge'
import { useSideActions } from './side-actions/useSideActions'
import { card, coat, coupon, member, orderCatalog, shirt, shirtAt } from './testShop'
import { createCounter, type Counter } from './useCounter'

const clerk = vi.hoisted(() => ({ reads: [] as string[], agrees: true }))
vi.mock('./counterMessages', () => {
  const show = (text: string) => void clerk.reads.push(text)
  const confirmed = async ({ title }: { title: string }) => (show(title), clerk.agrees)
  const tell = (_: string, text: string) => show(text)
  const messages = { showWarning: show, showInfo: show, remind: show, tell, confirmed }
  return { useCounterMessages: () => messages }
})
vi.mock('../api/catalogue')
vi.mock('../api/holds')
vi.mock('../api/members')
vi.mock('../api/orderSettings')
vi.mock('../api/stores')

const reminders = () => reminderLines.value.map(({ text }) => text)

const store = (id: number, status = 1): AccessibleStore => ({
  id,
  store_name: `${id}号店`,
  store_short_name: '',
  status,
  is_default: 0,
  role_code: 'OWNER',
})

/** An answer that comes when the test wants it. */
function later<T>() {
  let answer: (value: T) => void = () => {}
  const promise = new Promise<T>(resolve => (answer = resolve))
  return { promise, answer: (value: T) => answer(value) }
}

let close = () => {}

/** The counter as its screen opens it. */
async function openCounter(address = '/order-create') {
  const pinia = createPinia()
  setActivePinia(pinia)
  const keys = ['hold_add', 'hold_edit', 'hold_info', 'hold_convert', 'coupon_options']
  usePermissionStore().setMenus([{ menu_key: '', auth: keys.map(key => `laundry_order_${key}`) }])
  const router = createRouter({
    history: createMemoryHistory(),
    routes: [{ path: '/order-create', name: 'order-create', component: { render: () => null } }],
  })
  await router.push(address)
  const opened: Counter[] = []
  const screen = defineComponent(() => {
    opened.push(createCounter({ autoPrintOrder: async () => [] }))
    return () => h('div')
  })
  const app = createApp(screen).use(pinia).use(router)
  app.mount(document.createElement('div'))
  close = () => app.unmount()
  const counter = opened[0]!
  await counter.initialize()
  return { ...counter, router }
}

beforeEach(() => {
  localStorage.clear()
  Object.assign(clerk, { reads: [], agrees: true })
  vi.resetAllMocks()
  const order = {
    default_fulfillment: 'STORE',
    allow_hold: true,
    allow_unpaid: true,
    allow_manual_adjustment: true,
  } as const
  vi.mocked(getAccessibleStores).mockResolvedValue([store(5, 0), store(3), store(4)])
  vi.mocked(getOrderSettings).mockResolvedValue({ order, pickup: { require_full_payment: true } })
  vi.mocked(getOrderCatalog).mockResolvedValue(orderCatalog)
  vi.mocked(getEligibleMarketingEntitlements).mockResolvedValue([])
})
afterEach(() => close())

const other = { ...member, member_id: 8, nickname: '' }

describe('opening', () => {
  test('shows the first store’s catalogue at plain prices', async () => {
    const { order, catalogue } = await openCounter('/order-create?hold_id=abc')
    expect([order.selectedStoreId, useAuthStore().accessibleStores.length]).toEqual([3, 2])
    expect(getOrderCatalog).toHaveBeenCalledWith(3, 0)
    expect(catalogue.visibleServices).toEqual([shirt, coat])
    expect([catalogue.loading, catalogue.loadError, clerk.reads]).toEqual([false, '', []])
  })

  test('works without order settings, but without holds and price changes', async () => {
    vi.mocked(getOrderSettings).mockRejectedValue(new Error())
    const { order, priceChange, holds } = await openCounter()
    order.items = [shirtAt('10.00')]
    priceChange.openManualAdjustment()
    await holds.holdCurrentOrder()
    expect(clerk.reads).toEqual([
      '订单控制设置加载失败，挂单和人工改价暂不可用',
      '订单设置未加载，暂不能人工改价',
      '订单设置未加载，暂不能挂单',
    ])
  })

  test('says that there is no store, and can be tried again', async () => {
    vi.mocked(getAccessibleStores).mockResolvedValueOnce([store(5, 0)])
    const { catalogue, initialize } = await openCounter()
    expect([catalogue.loadError, useAuthStore().currentStoreId]).toEqual(['当前账号没有可访问的营业门店', 5])
    await initialize()
    expect([catalogue.loadError, catalogue.visibleServices.length]).toEqual(['', 2])
  })

  test('chooses no store after the screen was left, since somebody else may have signed in', async () => {
    const { promise, answer } = later<AccessibleStore[]>()
    vi.mocked(getAccessibleStores).mockReturnValueOnce(promise)
    const opening = openCounter()
    await vi.waitFor(() => expect(getAccessibleStores).toHaveBeenCalled())
    close()
    answer([store(3)])
    await opening
    expect(useAuthStore().currentStoreId).toBe(0)
  })
})

test('a refreshed catalogue offers what the back office has changed, and leaves the basket as it was', async () => {
  const { order, catalogue } = await openCounter()
  const items = (order.items = [shirtAt('10.05')])
  const chosen = (order.selectedCoupon = coupon('8.00'))
  catalogue.selectPrimaryCategory(2)
  const refreshed = catalogue.refreshCatalog()
  expect(catalogue.loading).toBe(false)
  await refreshed
  expect(catalogue.activeRootCategoryId).toBe(2)

  const cheaper = { ...shirt, service_name: '特价衬衫' }
  const categories = orderCatalog.categories.slice(0, 1)
  vi.mocked(getOrderCatalog).mockResolvedValue({ ...orderCatalog, services: [cheaper], categories })
  await catalogue.refreshCatalog()
  expect([order.items, order.selectedCoupon, catalogue.visibleServices]).toEqual([items, chosen, [cheaper]])
  expect(clerk.reads).toEqual([])
})

describe('another customer', () => {
  test('gets an empty basket, and no message of success, if the prices can’t be loaded', async () => {
    const { order, customer, catalogue, initialize } = await openCounter()
    await customer.confirmGuestSelection(' 李 ', '13900000000')
    order.items = [shirtAt('10.00')]
    order.activeHoldId = 6
    clerk.reads = []
    vi.mocked(getOrderCatalog).mockRejectedValueOnce(new Error('服务器繁忙'))
    await customer.confirmMemberSelection(other)
    expect(clerk.reads).toEqual(['切换会员'])
    expect([order.items, order.activeHoldId, catalogue.loadError]).toEqual([[], 0, '服务器繁忙'])
    // Nothing is offered at the guest's prices, not even to an Enter in the search.
    expect(catalogue.visibleServices).toEqual([])
    // Nothing of the guest is left to end up on the member's order.
    expect(order.orderPayload()).toMatchObject({ member_id: 8, customer_name: '散客', customer_mobile: member.mobile })
    expect(order.guestMobile).toBe('')

    await initialize()
    expect(getOrderCatalog).toHaveBeenLastCalledWith(3, 8)
  })

  test('is chosen only if the clerk agrees to empty the basket; for the same one the balance is read', async () => {
    const { order, customer } = await openCounter()
    await customer.confirmMemberSelection(member)
    const items = (order.items = [shirtAt('10.00')])
    clerk.agrees = false
    customer.chooseCustomer()
    await customer.confirmMemberSelection(other)
    await customer.confirmGuestSelection('李', '13900000000')
    expect([order.memberId, order.items, customer.memberDialog]).toEqual([7, items, true])
    vi.mocked(getMemberInfo).mockResolvedValue({ ...member, balance: '600.00' })
    await customer.confirmMemberSelection(member)
    expect([order.items, customer.memberDialog, order.member?.balance]).toEqual([items, false, '600.00'])
    expect(clerk.reads).toEqual(['会员已选择，价目表已按会员等级刷新', '切换会员', '切换为散客'])
  })

  test('a guest’s corrected name keeps the basket, but it no longer belongs to its hold', async () => {
    const { order, customer } = await openCounter()
    await customer.confirmGuestSelection('李', '1390000000')
    await customer.confirmGuestSelection('李', '13900000000')
    order.items = [shirtAt('10.00')]
    order.activeHoldId = 6
    await customer.confirmGuestSelection('李', '13900000000')
    expect(order.activeHoldId).toBe(6)
    await customer.confirmGuestSelection('黎', '13900000000')
    expect([order.guestName, order.items.length, order.activeHoldId]).toEqual(['黎', 1, 0])
    expect(clerk.reads).toEqual(['请输入正确的 11 位手机号', ...Array(3).fill('已使用散客信息开单')])
  })

  test('a balance that comes late isn’t shown for another member', async () => {
    const { order, customer } = await openCounter()
    await customer.confirmMemberSelection(member)
    const { promise, answer } = later<typeof member>()
    vi.mocked(getMemberInfo).mockReturnValueOnce(promise)
    const reading = customer.refreshMember()
    await customer.confirmMemberSelection(other)
    answer({ ...member, balance: '1.00' })
    await reading
    expect(order.member).toEqual(other)
  })

  test('of two balances the one that was asked for last is shown', async () => {
    const counter = await openCounter()
    await counter.customer.confirmMemberSelection(member)
    const { promise, answer } = later<typeof member>()
    vi.mocked(getMemberInfo)
      .mockReturnValueOnce(promise)
      .mockResolvedValueOnce({ ...member, balance: '550.00' })
    const reading = counter.customer.refreshMember()
    useRecharge(counter).handleRechargeClosed(true)
    await vi.waitFor(() => expect(counter.order.member?.balance).toBe('550.00'))
    answer(member)
    await reading
    expect(counter.order.member?.balance).toBe('550.00')
  })

  test('a member whose level rises by a recharge keeps the basket and the coupon', async () => {
    const counter = await openCounter()
    await counter.customer.confirmMemberSelection(member)
    const items = (counter.order.items = [shirtAt('10.05')])
    const chosen = (counter.order.selectedCoupon = coupon('8.00'))
    vi.mocked(getMemberInfo).mockResolvedValue({ ...member, member_discount_percent: 80 })
    useRecharge(counter).handleRechargeSuccess()
    await vi.waitFor(() => expect(counter.order.member?.member_discount_percent).toBe(80))
    await nextTick()
    expect([counter.order.items, counter.order.selectedCoupon]).toEqual([items, chosen])
  })

  test('a reminder says that the new balance couldn’t be read, not that the recharge has failed', async () => {
    const counter = await openCounter()
    await counter.customer.confirmMemberSelection(member)
    vi.mocked(getMemberInfo).mockRejectedValueOnce(new Error('网络连接失败')).mockResolvedValue(member)
    useRecharge(counter).handleRechargeSuccess()
    await vi.waitFor(() =>
      expect(reminders()).toEqual(['王小明 · 13800000007：充值已到账，会员余额刷新失败，请重新选择会员']),
    )
    await counter.customer.confirmMemberSelection(member)
    await vi.waitFor(() => expect(reminders()).toEqual([]))
  })
})

test('of two changes of the store the newest counts, and the basket is emptied at once', async () => {
  const { order, catalogue, onStoreChanged } = await openCounter()
  order.items = [shirtAt('10.00')]
  const slow = later<OrderCatalog>()
  vi.mocked(getOrderCatalog).mockReturnValueOnce(slow.promise)
  order.selectedStoreId = 4
  const first = onStoreChanged()
  expect(order.items).toEqual([])
  order.selectedStoreId = 3
  await onStoreChanged()
  slow.answer({ ...orderCatalog, services: [] })
  await first
  expect([catalogue.visibleServices.length, useAuthStore().currentStoreId]).toEqual([2, 3])
})

test('a coupon and a price change end when what they were made for changes', async () => {
  const { order, customer, priceChange } = await openCounter()
  await customer.confirmMemberSelection(member)
  order.items = [shirtAt('10.00'), shirtAt('20.00'), shirtAt('30.00')]
  const lower = (position: number | undefined, targetAmount: string) => {
    priceChange.openManualAdjustment(position)
    priceChange.confirmManualAdjustment({
      ...priceChange.manualAdjustmentForm!,
      targetAmount,
      reasonCode: 'ROUNDING',
    })
  }
  lower(2, '25')
  expect(order.totals.payableCents).toBe(5500)
  order.items = order.items.slice(1)
  expect([order.manualAdjustment?.item_index, order.totals.payableCents]).toEqual([1, 4500])

  await nextTick()
  order.selectedCoupon = coupon('40.00', 31)
  expect([order.manualAdjustment, order.totals.payableCents]).toEqual([null, 4000])
  await nextTick()
  expect(clerk.reads.at(-1)).toBe('优惠券有变动，改价已取消，如需使用请重新设置')

  lower(undefined, '39')
  // Confirmed once more, the same coupon changes nothing.
  order.selectedCoupon = coupon('40.00', 31)
  expect(order.totals.payableCents).toBe(3900)
  clerk.reads = []
  priceChange.showDiscountDetail()
  priceChange.openManualAdjustment(0)
  expect(clerk.reads).toEqual([
    '当前预计优惠 ¥11.00；优惠券“满减券”预计优惠 ¥10.00；人工改价优惠 ¥1.00，以服务端开单结果为准',
    '已选优惠券时仅支持整单改价',
  ])
  await nextTick()
  order.items = [...order.items]
  expect([order.selectedCoupon, order.manualAdjustment, order.totals.payableCents]).toEqual([null, null, 5000])
  await nextTick()
  expect(clerk.reads.at(-1)).toBe('衣物有变动，优惠券和改价已取消，如需使用请重新设置')

  // The only garment may be removed to take the right one in its place.
  order.selectedCoupon = coupon('40.00', 31)
  await nextTick()
  order.items = []
  await nextTick()
  expect(clerk.reads.at(-1)).toBe('衣物有变动，优惠券已取消，如需使用请重新设置')
})

describe('a garment', () => {
  test('is added with its colour, and another one of its kind needs a colour, too', async () => {
    const { order, customer, basket, drawer } = await openCounter()
    basket.addItem(shirt)
    expect([clerk.reads, customer.memberDialog, drawer.itemDialog]).toEqual([
      ['请先选择会员或使用散客开单'],
      true,
      false,
    ])
    await customer.confirmGuestSelection('李', '13900000000')
    basket.addItem(shirt)
    drawer.toggleExtra(2)
    expect([drawer.dialogTotalCents, drawer.dialogSelectionText]).toEqual([1505, '衬衫 / 标准 / 水洗 / 去渍 / 黑色'])
    drawer.saveItem()
    drawer.saveItem()

    basket.addMatchingItem(order.items[0]!)
    drawer.saveItem()
    expect([drawer.garmentColorError, order.items.length]).toEqual([true, 1])
    drawer.toggleAttribute('color', 1, false)
    drawer.toggleExtra(2)
    drawer.saveItem()
    expect(basket.basketGroups).toMatchObject([{ quantity: 2, attributeSummary: '黑色', extraSummary: '去渍' }])
    expect(basket.basketGroupPayableCents(basket.basketGroups[0]!)).toBe(3010)
    basket.removeGroupedItem(basket.basketGroups[0]!)
    expect(order.items).toHaveLength(1)
    // A guest has no cards.
    expect(getEligibleMarketingEntitlements).not.toHaveBeenCalled()
  })

  test('keeps its redemption key until another card is chosen', async () => {
    const { order, customer, basket, drawer } = await openCounter()
    await customer.confirmMemberSelection(member)
    vi.mocked(getEligibleMarketingEntitlements).mockResolvedValue([card('8.00'), card('9.00', { id: 6 })])
    const save = async (change: () => void) => {
      await vi.waitFor(() => expect(drawer.eligibleEntitlements).toHaveLength(2))
      change()
      drawer.saveItem()
      return order.items[0]!
    }
    basket.addItem(shirt)
    const { key, entitlementRedemptionKey } = await save(() => (drawer.selectedEntitlementId = 5))
    expect(entitlementRedemptionKey).toMatch(/^[0-9a-f-]{36}$/)
    basket.editItem(0)
    expect(await save(() => (drawer.editingRemark = '急'))).toMatchObject({
      key,
      entitlementRedemptionKey,
      remark: '急',
    })
    basket.editItem(0)
    const changed = await save(() => (drawer.selectedEntitlementId = 6))
    expect(changed.entitlementRedemptionKey).not.toBe(entitlementRedemptionKey)
    basket.editItem(0)
    expect((await save(() => (drawer.selectedEntitlementId = null))).entitlementRedemptionKey).toBe('')
  })

  test('isn’t offered a use of a card that another garment of the order takes', async () => {
    const { order, customer, basket, drawer } = await openCounter()
    await customer.confirmMemberSelection(member)
    vi.mocked(getEligibleMarketingEntitlements).mockResolvedValue([
      card('8.00', { remaining_quantity: 1 }),
      card('9.00', { id: 6, remaining_quantity: 2 }),
    ])
    const left = () => drawer.eligibleEntitlements.map(({ id, remaining_quantity }) => `${id}: ${remaining_quantity}`)
    order.items = [card('8.00'), card('9.00', { id: 6 })].map(entitlement => shirtAt('10.00', { entitlement }))
    basket.addItem(shirt)
    await vi.waitFor(() => expect(left()).toEqual(['6: 1']))
    // The garment that is edited keeps its own.
    basket.editItem(0)
    await vi.waitFor(() => expect(left()).toEqual(['5: 1', '6: 1']))
  })

  test('costs what its variant, service level and wash method cost', async () => {
    const { customer, basket, drawer } = await openCounter()
    await customer.confirmGuestSelection('李', '13900000000')
    basket.addItem(coat)
    expect(drawer.dialogTotalCents).toBe(4000)
    drawer.selectServiceLevel(2)
    expect(drawer.dialogTotalCents).toBe(6000)
    drawer.selectWashMethod(2)
    expect(drawer.dialogTotalCents).toBe(4500)
    // The ordinary level has no such method.
    drawer.selectServiceLevel(1)
    expect(clerk.reads.at(-1)).toBe('洗护方式已改为“干洗”')
    drawer.selectWashMethod(2)
    expect(clerk.reads.at(-1)).toBe('服务等级已改为“精洗”')
    drawer.selectVariant(21)
    expect(drawer.variant?.id).toBe(20)
    drawer.selectVariant(22)
    expect(drawer.dialogTotalCents).toBe(8800)
    // The other variant lacks the wash plan that the clerk has chosen. On the way back none was chosen.
    drawer.selectVariant(20)
    expect(clerk.reads.slice(3)).toEqual(['洗护方式已改为“干洗”'])
  })

  test('whose price no longer exists can’t be added once more', async () => {
    const { customer, basket, drawer } = await openCounter()
    await customer.confirmGuestSelection('李', '13900000000')
    clerk.reads = []
    const item = shirtAt('10.00')
    basket.addMatchingItem({ ...item, rule: { ...item.rule, wash_method_id: 9 } })
    basket.addMatchingItem({ ...item, serviceId: 99 })
    expect(drawer.itemDialog).toBe(false)
    expect(clerk.reads).toEqual([
      '同款衣物的服务配置已变更，请从服务列表重新选择',
      '衣物服务信息不存在，请刷新价目表后重试',
    ])
  })
})

describe('a hold', () => {
  const held = (more: Partial<OrderHold> = {}) => {
    const { draft } = vi.mocked(saveHold).mock.calls[0]![0]
    return {
      id: 6,
      hold_no: 'G6',
      store_id: 4,
      member_id: 7,
      status: 'ACTIVE',
      bucket: 'today',
      draft,
      ...more,
    } as OrderHold
  }

  async function hold() {
    const counter = await openCounter()
    await counter.customer.confirmMemberSelection(member)
    counter.order.items = [shirtAt('10.00', { entitlement: card('8.00') })]
    counter.order.orderRemark = '周五取'
    vi.mocked(saveHold).mockResolvedValue({ hold_no: 'G6' } as OrderHold)
    clerk.reads = []
    await counter.holds.holdCurrentOrder()
    return counter
  }

  test('leaves the counter free for the next customer', async () => {
    const { order } = await hold()
    expect(saveHold).toHaveBeenCalledWith(expect.objectContaining({ member_id: 7, estimated_amount: '8.00' }), 0)
    expect([order.items, order.hasCustomer, order.orderRemark]).toEqual([[], false, ''])
    expect(getOrderCatalog).toHaveBeenLastCalledWith(3, 0)
    expect(clerk.reads).toEqual(['挂单 G6 已保存，可在挂单管理中恢复', '营销权益未被锁定，恢复挂单后需要重新选择'])
  })

  test('comes back with its store, its customer and present prices, and is saved again as the same hold', async () => {
    await hold()
    vi.mocked(getHold).mockResolvedValue(held())
    vi.mocked(getMemberInfo).mockResolvedValue(member)
    const { order, router, holds } = await openCounter('/order-create?hold_id=6')
    expect(order).toMatchObject({ selectedStoreId: 4, memberId: 7, orderRemark: '周五取', activeHoldId: 6 })
    expect(order.items).toMatchObject([{ name: '衬衫', rule: { sale_price: '10.05' }, entitlement: null }])
    expect(router.currentRoute.value.fullPath).toBe('/order-create')
    await holds.holdCurrentOrder()
    expect(saveHold).toHaveBeenLastCalledWith(expect.anything(), 6)

    // The till now belongs to that store, and the clerk is told.
    expect(clerk.reads).toContain('门店已随挂单切换为“4号店”，后续订单也开在该店')
  })

  test('comes back on a second try, even if the member’s level has risen since the first', async () => {
    await hold()
    vi.mocked(getHold).mockResolvedValue(held())
    vi.mocked(getMemberInfo).mockResolvedValueOnce(member)
    vi.mocked(getOrderCatalog).mockRejectedValueOnce(new Error('服务器繁忙'))
    const { order, initialize } = await openCounter('/order-create?hold_id=6')
    vi.mocked(getMemberInfo).mockResolvedValue({ ...member, member_discount_percent: 80 })
    await initialize()
    expect(order).toMatchObject({ activeHoldId: 6, items: [{ name: '衬衫' }] })
  })

  test.each([
    ['挂单已处理、过期或衣物数据无效', { status: 'CONVERTED' }],
    ['挂单已处理、过期或衣物数据无效', { bucket: 'expired' }],
    ['当前账号无权访问挂单门店', { store_id: 5 }],
  ])('that can’t be restored says %s', async (message, more) => {
    await hold()
    vi.mocked(getHold).mockResolvedValue(held(more))
    const { order, catalogue, customer, router } = await openCounter('/order-create?hold_id=6')
    expect([catalogue.loadError, order.items]).toEqual([message, []])
    expect(router.currentRoute.value.query.hold_id).toBe('6')
    await customer.confirmGuestSelection('李', '13900000000')
    expect([catalogue.loadError, catalogue.visibleServices.length, order.guestName]).toEqual(['', 2, '李'])
  })

  test('whose garment is no longer offered leaves its guest; confirming them loads the catalogue', async () => {
    await hold()
    const draft = { remark: '', items: held().draft!.items.map(item => ({ ...item, variant_id: 99 })) }
    const guest = { member_id: 0, customer_name: '李', customer_mobile: '13900000000' }
    vi.mocked(getHold).mockResolvedValue(held({ ...guest, draft }))
    const { catalogue, customer } = await openCounter('/order-create?hold_id=6')
    expect(catalogue.loadError).toBe('挂单中“衬衫”的服务配置已变化，请重新选择衣物')
    await customer.confirmGuestSelection('李', '13900000000')
    expect([catalogue.loadError, catalogue.visibleServices.length]).toEqual(['', 2])
  })

  test('is reported as saved, even if the next customer is chosen before the plain prices are there', async () => {
    const { order, customer, holds } = await openCounter()
    await customer.confirmGuestSelection('李', '13900000000')
    order.items = [shirtAt('10.00')]
    vi.mocked(saveHold).mockResolvedValue({ hold_no: 'G7' } as OrderHold)
    const plain = later<OrderCatalog>()
    vi.mocked(getOrderCatalog).mockReturnValueOnce(plain.promise)
    const holding = holds.holdCurrentOrder()
    await vi.waitFor(() => expect(holds.holding).toBe(false))
    await customer.confirmMemberSelection(member)
    plain.answer(orderCatalog)
    await holding
    expect([order.memberId, clerk.reads.at(-1)]).toEqual([7, '挂单 G7 已保存，可在挂单管理中恢复'])
  })

  test('that fails as the clerk leaves: a reminder names the customer', async () => {
    const { order, customer, holds } = await openCounter()
    await customer.confirmGuestSelection('李', '13900000000')
    order.items = [shirtAt('10.00')]
    vi.mocked(saveHold).mockRejectedValue(new ApiError('挂单数量已达上限', 400))
    const holding = holds.holdCurrentOrder()
    close()
    await holding
    expect(clerk.reads.at(-1)).toBe('李 13900000000：挂单可能未保存，请到挂单管理核对；挂单数量已达上限')
  })

  test('that can’t become an order stays with its basket, but not with the next one', async () => {
    await hold()
    vi.mocked(getHold).mockResolvedValue(held())
    vi.mocked(getMemberInfo).mockResolvedValue(member)
    const { order, holds } = await openCounter('/order-create?hold_id=6')
    vi.mocked(convertHold).mockRejectedValue(new ApiError('挂单已开单', 409))
    await expect(holds.createOrder(order.orderPayload())).rejects.toThrow('挂单已开单')
    expect(order.activeHoldId).toBe(6)
    order.items = []
    await nextTick()
    expect(order.activeHoldId).toBe(0)
  })

  test('that arrives after the clerk has left isn’t taken up', async () => {
    await hold()
    const { promise, answer } = later<OrderHold>()
    vi.mocked(getHold).mockReturnValueOnce(promise)
    const opening = openCounter('/order-create?hold_id=6')
    await vi.waitFor(() => expect(getHold).toHaveBeenCalled())
    close()
    answer(held({ member_id: 0 }))
    const { order } = await opening
    expect([order.items, order.hasCustomer]).toEqual([[], false])
  })
})

describe('beside the basket', () => {
  const sideActions = (counter: Counter) => useSideActions(counter, useRecharge(counter))
  const take = (counter: Counter, label: string) =>
    sideActions(counter)
      .value.find(action => action.label === label)
      ?.run()

  test('the actions are those that the user may use, with the reason if one is disabled', async () => {
    const counter = await openCounter()
    const { order } = counter
    const states = () => sideActions(counter).value.map(({ label, disabled, hint }) => [label, disabled, hint])
    expect(states()).toEqual([
      ['挂单', false, ''],
      ['优惠券', undefined, undefined],
      ['改价', false, ''],
      ['备注', false, undefined],
    ])
    order.stores = [{ ...store(3), role_code: 'STORE_STAFF' }]
    expect(states()[2]).toEqual(['改价', true, '仅店主或店长可人工改价'])
    order.orderRules = null
    expect(states()[0]).toEqual(['挂单', true, '订单设置未加载，暂不能挂单'])
  })

  test('“卡项” opens the first garment without a card', async () => {
    const counter = await openCounter()
    const { order, customer, drawer } = counter
    usePermissionStore().setMenus([{ menu_key: 'laundry_member_card_list' }])
    take(counter, '卡项')
    await customer.confirmMemberSelection(member)
    take(counter, '卡项')
    order.items = [shirtAt('10.00', { entitlement: card('8.00') }), shirtAt('20.00')]
    take(counter, '卡项')
    expect([drawer.editedItem, drawer.tab]).toEqual([order.items[1], 'entitlement'])
    order.items = order.items.slice(0, 1)
    take(counter, '卡项')
    expect(drawer.editedItem).toBe(order.items[0])
    expect(clerk.reads).toEqual([
      '请先选择会员，散客不能使用会员卡项',
      '会员已选择，价目表已按会员等级刷新',
      '请先添加衣物',
    ])
  })
})
