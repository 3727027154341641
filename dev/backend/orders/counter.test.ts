import { afterAll, beforeAll, expect, test } from 'vitest'
import type { OrderCatalog } from '../../../renderer/api/catalogue'
import type { EligibleCoupon } from '../../../renderer/api/coupons'
import type { HoldPage, OrderHold } from '../../../renderer/api/holds'
import type {
  LaundryOrder,
  OrderCreatePayload,
  OrderItemPayload,
  OrderPaymentState,
} from '../../../renderer/api/orders'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'

let backend: Backend
let call: Awaited<ReturnType<typeof signIn>>
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
  call = await signIn(backend, 'chain-clerk')
})
afterAll(() => backend.stop())

/** A garment as the counter would order it, at its usual price in store 21. */
async function garment(name: string, memberId = 0) {
  const { data } = await call<OrderCatalog>(`laundry/service/price/catalog/21?member_id=${memberId}`)
  const service = data.services.find(({ service_name }) => service_name === name)!
  const variant = service.variants[0]!
  const cell = variant.default_price!
  const item: OrderItemPayload = {
    service_item_id: service.id,
    variant_id: variant.id,
    wash_method_id: cell.wash_method_id,
    service_level_id: cell.service_level_id,
    extra_ids: [],
    color: '黑色',
    material: '',
    defect_snapshot: null,
    care_snapshot: null,
    remark: '',
  }
  return { item, price: cell.sale_price }
}

const order = (items: OrderItemPayload[], more: Partial<OrderCreatePayload> = {}): OrderCreatePayload => ({
  store_id: 21,
  member_id: 0,
  customer_name: '散客',
  customer_mobile: '13600000000',
  order_source: 'POS',
  fulfillment_type: 'STORE',
  remark: '',
  member_coupon_id: 0,
  items,
  ...more,
})

test('catalogue, coupon and order agree on a member’s price, and all follow a new one', async () => {
  const { catalogues, members, coupons, memberCoupons } = backend.state
  const { member_id } = members.find(({ member_level }) => member_level === 1023)!
  const coupon_id = coupons.find(({ site_id, coupon_type }) => site_id === 102 && coupon_type === 'PERCENT')!.id
  memberCoupons.push({
    id: 900,
    member_id,
    coupon_id,
    coupon_no: '',
    status: 'AVAILABLE',
    acquired_at: 0,
    expire_at: 0,
  })
  const withCoupon = async (item: OrderItemPayload) => {
    const { data } = await call<EligibleCoupon[]>('laundry/order/eligible-coupons', order([item], { member_id }))
    return data.find(({ member_coupon_id }) => member_coupon_id === 900)
  }

  const shirt = await garment('短袖衬衫', member_id)
  expect(shirt.price).toBe('11.44')
  expect(await withCoupon(shirt.item)).toMatchObject({ discount_amount: '1.72', payable_amount: '9.72' })

  const { services } = catalogues.get(102)!
  services.find(({ id }) => id === shirt.item.service_item_id)!.variants[0]!.prices[0]!.price = '20.00'
  expect((await garment('短袖衬衫', member_id)).price).toBe('17.60')
  expect(await withCoupon(shirt.item)).toMatchObject({ payable_amount: '14.96' })
  const sent = order([shirt.item], { member_id, member_coupon_id: 900 })
  expect((await call<LaundryOrder>('laundry/order', sent)).data).toMatchObject({
    total_amount: '20.00',
    discount_amount: '5.04',
    payable_amount: '14.96',
  })
  expect(await withCoupon(shirt.item)).toBeUndefined()
  expect(await call('laundry/order', sent)).toMatchObject({ code: 400, msg: expect.stringContaining('优惠券已使用') })
})

test('an order and its payment stand once, although both answers were lost and both are sent again', async () => {
  const { state, misbehave } = backend
  const isOfSite = (id: number) => state.members.find(({ member_id }) => member_id === id)?.site_id === 102
  const card = state.cards.find(card => card.activity_name === '衬衫十次卡' && isOfSite(card.member_id))!
  const { member_id, remaining_quantity } = card
  const covered = { entitlement_id: card.id, entitlement_redemption_key: crypto.randomUUID() }
  const [shirt, coat] = [await garment('长袖衬衫', member_id), await garment('羊绒大衣', member_id)]
  const sent = order([{ ...shirt.item, ...covered }, coat.item], { member_id })

  const before = state.orders.length
  misbehave({ method: 'POST', path: 'laundry/order', how: 'lose-answer' })
  await expect(call('laundry/order', sent)).rejects.toThrow()
  const made = state.orders.at(-1)!
  expect(made).toMatchObject({ member_id, paid_amount: '9.90', pay_status: 'PARTIAL' })
  expect(await call('laundry/order', sent)).toMatchObject({ code: 409, msg: expect.stringContaining(made.order_no) })
  expect(state.orders).toHaveLength(before + 1)
  expect(card.remaining_quantity).toBe(remaining_quantity - 1)

  const payment_no = `POS${'a'.repeat(32)}`
  const payment = { pay_scene: 'ORDER', payments: [{ pay_type: 'CASH', amount: coat.price, payment_no }] }
  misbehave({ path: 'laundry/order/*/payment/record', how: 'lose-answer' })
  await expect(call(`laundry/order/${made.id}/payment/record`, payment)).rejects.toThrow()
  const { data: books } = await call<OrderPaymentState>(`laundry/order/${made.id}/payment`)
  expect(books.order.pay_status).toBe('PAID')
  expect((await call(`laundry/order/${made.id}/payment/record`, payment)).data).toEqual(books)
})

test('a hold becomes one order', async () => {
  const { item } = await garment('羊绒大衣')
  const { data: hold } = await call<OrderHold>('laundry/order/hold', {
    store_id: 21,
    member_id: 0,
    customer_name: '散客',
    customer_mobile: '13600000000',
    estimated_amount: '98.00',
    draft: { remark: '急用', items: [{ ...item, service_name: '羊绒大衣', attribute_ids: {} }] },
  })
  expect(hold).toMatchObject({ status: 'ACTIVE', bucket: 'today', item_summary: '羊绒大衣', remark: '急用' })
  const { data: list } = await call<HoldPage>('laundry/order/hold?page=1&limit=1')
  expect(list.data).toEqual([expect.not.objectContaining({ draft: expect.anything() })])

  const convert = () => call<LaundryOrder>(`laundry/order/hold/${hold.id}/convert`, order([item]))
  const { data } = await convert()
  expect(data.payable_amount).toBe('98.00')
  expect(await convert()).toMatchObject({ code: 409, msg: expect.stringContaining(data.order_no) })
})
