import type { Account } from '../accounts/accounts'
import { places, release } from '../conveyors/conveyors'
import { type Call, Refusal, type Routes } from '../frame'
import { cents } from '../money'
import type { State } from '../state'
import { addEvent, type Order, orderOf } from './orders'
import { settingsOf } from './orderSettings'
import { each } from './readying'

export function pickupRoutes({ admin }: Routes, state: State) {
  admin.post('laundry/order/:id/complete', 'laundry_order_complete', ({ account, id }) =>
    complete(state, account, orderOf(state, account, id)),
  )
  admin.post(
    'laundry/order/batch/complete',
    'laundry_order_batch_complete',
    ({ account, body }: Call<{ order_ids: readonly number[]; confirmed_pickup: number }>) => {
      if (body.confirmed_pickup !== 1) throw new Refusal('请确认顾客已取走全部衣物')
      return each(body.order_ids, id => complete(state, account, orderOf(state, account, id)))
    },
  )
}

/** Hands over all garments, and frees their slots. */
export function complete(state: State, account: Account, order: Order, now = Date.now() / 1000): void {
  const { order_status, paid_amount, refund_amount, payable_amount } = order
  if (order_status === 'PROCESSING' || order_status === 'PARTIAL_READY') {
    throw new Refusal('仍有衣物未上挂', 409, 'LAUNDRY_ORDER_NOT_READY')
  }
  if (order_status !== 'READY') throw new Refusal('订单状态已变化', 409, 'LAUNDRY_ORDER_STATUS_INVALID')
  if (
    settingsOf(state, account).pickup.require_full_payment &&
    cents(paid_amount) - cents(refund_amount) < cents(payable_amount)
  ) {
    throw new Refusal('订单尚未结清', 409, 'LAUNDRY_ORDER_PAYMENT_REQUIRED')
  }

  order.order_status = 'COMPLETED'
  order.picked_up_at = Math.floor(now)
  const hanging = places(state)
  for (const garment of order.items) {
    if (garment.item_status === 'CANCELLED') continue
    garment.item_status = 'COMPLETED'
    if (garment.factory_status) garment.factory_status = 'COMPLETED'
    const place = hanging.get(garment.id)
    if (place) release(state, place, garment, { action: 'UNRACK', now })
  }
  const event = { action: 'ORDER_COMPLETE', to_status: 'COMPLETED', summary: '顾客已取衣' }
  addEvent(order, { ...event, create_time: order.picked_up_at })
}
