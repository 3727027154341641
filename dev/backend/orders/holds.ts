import type { HoldDraft, HoldPage, HoldSavePayload, OrderHold } from '../../../renderer/api/holds'
import type { OrderCreatePayload } from '../../../renderer/api/orders'
import type { Account } from '../accounts/accounts'
import { places } from '../conveyors/conveyors'
import { dayOf, nextOfDay } from '../days'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { readCents, yuan } from '../money'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { createOrder } from './orderCreation'
import { shownOrder } from './orders'
import { settingsOf } from './orderSettings'

declare module '../state' {
  interface State {
    holds: Hold[]
  }
}

/** A hold as it is stored; its bucket is derived from the time. */
export interface Hold extends Omit<OrderHold, 'bucket'> {
  draft: HoldDraft
  /** Number of the order that the hold has become. */
  order_no: string
}

const threeDays = 3 * 86_400

export function holdRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/order/hold', 'laundry_order_hold_list', ({ account, query }): HoldPage => {
    const [from, to] = [Number(query.start_time) || 0, Number(query.end_time) || Infinity]
    const store = Number(query.store_id) || 0
    const texts = ['customer_name', 'customer_mobile', 'hold_no'] as const
    const found = state.holds
      .filter(({ status, store_id }) => status === 'ACTIVE' && account.stores[store_id])
      .filter(({ store_id }) => !store || store_id === store)
      .filter(({ create_time }) => create_time >= from && create_time <= to)
      .filter(hold => texts.every(field => hold[field].includes(query[field] ?? '')))
      .reverse()
    const inBucket = (bucket: string) => found.filter(hold => bucketsOf(hold).includes(bucket))
    const page = pageOf(inBucket(query.bucket ?? ''), query)
    return {
      ...page,
      data: page.data.map(hold => ({ ...shownHold(hold), draft: undefined })),
      counts: Object.fromEntries(['', 'today', 'pending', 'expired'].map(bucket => [bucket, inBucket(bucket).length])),
    }
  })
  admin.get('laundry/order/hold/:id', 'laundry_order_hold_info', ({ account, id }) =>
    shownHold(holdOf(state, account, id)),
  )
  admin.post('laundry/order/hold', 'laundry_order_hold_add', ({ account, body }: Call<HoldSavePayload>) =>
    shownHold(addHold(state, account, body)),
  )
  admin.put('laundry/order/hold/:id', 'laundry_order_hold_edit', ({ account, id, body }: Call<HoldSavePayload>) =>
    shownHold(Object.assign(unsoldHold(state, account, id), filled(state, account, body))),
  )
  admin.del('laundry/order/hold/:id', 'laundry_order_hold_delete', ({ account, id }) => {
    holdOf(state, account, id).status = 'DELETED'
  })
  admin.post(
    'laundry/order/hold/:id/convert',
    'laundry_order_hold_convert',
    ({ account, id, body }: Call<OrderCreatePayload>) => {
      const hold = unsoldHold(state, account, id)
      const order = createOrder(state, account, body)
      hold.status = 'CONVERTED'
      hold.order_no = order.order_no
      return shownOrder(order, places(state))
    },
  )
}

export function addHold(state: State, account: Account, asked: HoldSavePayload, now = Date.now() / 1000): Hold {
  const content = filled(state, account, asked, now)
  const hold_no = nextOfDay(state, 'GD', content.create_time)
  const hold: Hold = { id: state.holds.length + 1, hold_no, status: 'ACTIVE', order_no: '', ...content }
  state.holds.push(hold)
  return hold
}

/** Holding a basket again dates it anew, and keeps it for another three days. */
function filled(state: State, account: Account, { draft, ...asked }: HoldSavePayload, now = Date.now() / 1000) {
  if (!settingsOf(state, account).order.allow_hold) throw new Refusal('当前站点已关闭挂单功能')
  const create_time = Math.floor(now)
  return {
    store_id: storeOf(state, account, asked.store_id).id,
    member_id: asked.member_id,
    customer_name: asked.customer_name,
    customer_mobile: asked.customer_mobile,
    estimated_amount: yuan(readCents(asked.estimated_amount) ?? 0),
    item_count: draft.items.length,
    item_summary: [...new Set(draft.items.map(({ service_name }) => service_name))].join('、'),
    remark: draft.remark,
    draft,
    create_time,
    expires_at: create_time + threeDays,
  }
}

/** All buckets of the list that contain the hold; the last one is shown with it. */
function bucketsOf({ create_time, expires_at }: Hold): string[] {
  const now = Date.now() / 1000
  if (expires_at <= now) return ['', 'expired']
  return dayOf(create_time) === dayOf(now) ? ['', 'pending', 'today'] : ['', 'pending']
}

const shownHold = (hold: Hold): OrderHold => ({ ...hold, bucket: bucketsOf(hold).at(-1) ?? '' })

function holdOf(state: State, account: Account, id: number): Hold {
  const hold = state.holds.find(hold => hold.id === id && hold.status !== 'DELETED')
  if (!hold) throw new Refusal('挂单不存在或已删除')
  storeOf(state, account, hold.store_id)
  return hold
}

/** A hold that can be changed or paid for. It may have expired since the clerk opened it. */
function unsoldHold(state: State, account: Account, id: number): Hold {
  const hold = holdOf(state, account, id)
  if (hold.order_no) throw new Refusal(`挂单已开单，订单号 ${hold.order_no}，请勿重复开单`, 409)
  return hold
}
