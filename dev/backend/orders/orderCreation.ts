import type { ManualAdjustment, OrderCreatePayload, OrderItemPayload } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { priceOrder } from '../catalogue/pricing'
import { places } from '../conveyors/conveyors'
import { nextOfDay } from '../days'
import { type Call, Refusal, type Routes } from '../frame'
import { usableCoupons } from '../members/coupons'
import { memberPercent } from '../members/members'
import { yuan } from '../money'
import { defaultPartnership } from '../partnerships/partnerships'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { chosenGarments } from './chosenGarments'
import { changeReasons, discountLines, type DiscountReasons, newGarment, type OrderPrice } from './orderLines'
import { addEvent, type Order, shownOrder } from './orders'
import { settingsOf } from './orderSettings'
import { settle } from './payments'

export function orderCreationRoutes({ admin }: Routes, state: State) {
  admin.post('laundry/order', 'laundry_order_add', ({ account, body }: Call<OrderCreatePayload>) =>
    shownOrder(createOrder(state, account, body), places(state)),
  )
}

/** Creates an order, with all prices calculated anew. If it is refused, nothing is changed. */
export function createOrder(state: State, account: Account, asked: OrderCreatePayload, now = Date.now() / 1000): Order {
  if (!asked.member_id && !asked.customer_name?.trim()) throw new Refusal('请先选择会员或使用散客开单')
  refuseUsedRedemptions(state, asked.items)
  const garments = chosenGarments(state, account, asked)
  const change = asked.manual_adjustment
  if (change) refuseChangeBy(state, account, asked.store_id, change)
  const coupon = usableCoupons(state, asked).find(({ member_coupon_id }) => member_coupon_id === asked.member_coupon_id)
  const price = priceOrder(garments, coupon, change)
  if (asked.member_coupon_id && !price.garments.some(({ couponShare }) => couponShare)) {
    throw new Refusal('优惠券已使用、过期或不适用于本单，请重新选择')
  }

  const reasons = { hasMemberPrice: Number(memberPercent(state, account, asked.member_id)) !== 100, coupon, change }
  return bookOrder(state, account, asked, price, reasons, now)
}

/** Stores an order whose price is settled, and uses up its coupon and cards. */
export function bookOrder(
  state: State,
  account: Account,
  asked: Omit<OrderCreatePayload, 'items'>,
  price: OrderPrice,
  reasons: DiscountReasons,
  now: number,
): Order {
  const create_time = Math.floor(now)
  const id = (state.orders.at(-1)?.id ?? 10_000) + 1
  const partnership = defaultPartnership(state, asked.store_id)
  const items = price.garments.map((priced, at) => newGarment(priced, partnership, id * 1000 + at + 1, create_time))
  const order: Order = {
    id,
    order_no: nextOfDay(state, 'LD', create_time),
    store_id: asked.store_id,
    store_name: storeOf(state, account, asked.store_id).store_name,
    member_id: asked.member_id,
    customer_name: asked.customer_name,
    customer_mobile: asked.customer_mobile,
    order_status: 'PROCESSING',
    pay_status: 'UNPAID',
    total_amount: yuan(price.total),
    discount_amount: yuan(Math.max(0, price.total - price.payable)),
    payable_amount: yuan(price.payable),
    paid_amount: '0.00',
    refund_amount: '0.00',
    item_count: items.length,
    items,
    payment_methods: [],
    create_time,
    last_pay_time: 0,
    picked_up_at: 0,
    remark: asked.remark,
    discounts: discountLines(
      price,
      items.map(item => item.id),
      reasons,
    ),
    payments: [],
    refunds: [],
    redemptions: items.flatMap(({ redemptions }) => redemptions ?? []),
    timeline: [],
  }
  addEvent(order, { action: 'CREATE', summary: `${account.real_name} 开单，共 ${items.length} 件衣物`, create_time })

  if (price.prepaid)
    order.payments.push({
      payment_no: `KX${id}`,
      pay_type: 'MARKETING_PREPAID',
      amount: yuan(price.prepaid),
      status: 'SUCCESS',
      pay_time: create_time,
    })
  settle(order)
  useUp(state, order, asked.member_coupon_id)
  state.orders.push(order)
  return order
}

/** Marks the coupon as used, and takes the order's uses off the cards. */
function useUp(state: State, { redemptions }: Order, couponId: number): void {
  const coupon = state.memberCoupons.find(({ id }) => id === couponId)
  if (coupon) coupon.status = 'USED'
  for (const { entitlement_id, quantity } of redemptions) {
    const card = state.cards.find(({ id }) => id === entitlement_id)
    if (card) card.remaining_quantity -= quantity
  }
}

/** Refuses an order that was sent before, which is recognised by the keys of its card uses. */
function refuseUsedRedemptions(state: State, items: OrderItemPayload[] = []): void {
  const keys = items.filter(({ entitlement_id }) => entitlement_id).map(item => item.entitlement_redemption_key ?? '')
  if (keys.includes('') || new Set(keys).size < keys.length) throw new Refusal('卡项核销编号无效，请重新选择卡项')
  const earlier = state.orders.find(({ redemptions }) =>
    redemptions.some(({ redemption_no, status }) => status === 'USED' && keys.includes(redemption_no)),
  )
  if (earlier) throw new Refusal(`这些衣物已开单，订单号 ${earlier.order_no}，请勿重复开单`, 409)
}

function refuseChangeBy(state: State, account: Account, storeId: number, change: ManualAdjustment): void {
  if (!settingsOf(state, account).order.allow_manual_adjustment) throw new Refusal('当前站点已关闭人工优惠/改价')
  if (!['OWNER', 'STORE_MANAGER'].includes(account.stores[storeId] ?? '')) {
    throw new Refusal('仅店主或店长可进行开单改价', 403)
  }
  if (!changeReasons[change.reason_code]) throw new Refusal('请选择改价原因')
  if (change.reason_code === 'OTHER' && !change.remark.trim()) throw new Refusal('选择“其他”时请填写原因说明')
}
