import type { SmsAccount, SmsNotificationSettings, SmsSendRecord } from '../../../renderer/api/sms'
import { type Call, pageOf, type Routes } from '../frame'
import { sum, yuan } from '../money'
import type { Order } from '../orders/orders'
import type { State } from '../state'
import { accountFigures, charge } from './serviceAccount'

declare module '../state' {
  interface State {
    /** The oldest first. */
    smsRecords: SentSms[]
    smsSettings: Map<number, Pick<SmsNotificationSettings, 'consumption' | 'pickup'>>
  }
}

interface SentSms extends SmsSendRecord {
  site_id: number
  send_time: number
  /** Kind of message and order; each message is sent only once. */
  about: string
  /** In cents; 0 if it was part of the free quota. */
  cost: number
}

/** Free messages in a year. */
const freeQuota = 2000
/** In cents. */
const unitPrice = 5
const day = 86_400

const names = { consumption: '消费通知', pickup: '取衣通知' }

export function seedSms(state: State): void {
  state.smsRecords = []
  state.smsSettings = new Map([101, 102, 103].map(site => [site, { consumption: true, pickup: true }]))
  const siteOf = new Map(state.stores.map(({ id, site_id }) => [id, site_id]))
  // The contract's year, and with it the quota, began three weeks ago.
  const told = state.orders
    .filter(({ create_time, customer_mobile }) => customer_mobile && create_time > Date.now() / 1000 - 21 * day)
    .flatMap(order => {
      const isReady = order.order_status === 'READY' || order.order_status === 'COMPLETED'
      const racked = order.timeline.findLast(({ action }) => action === 'RACK_COMPLETE')?.create_time
      return [
        { order, kind: 'consumption' as const, time: order.pay_status === 'PAID' ? order.last_pay_time : 0 },
        { order, kind: 'pickup' as const, time: (isReady && racked) || 0 },
      ]
    })
    .filter(({ time }) => time)
    .sort((one, other) => one.time - other.time)
  for (const [at, { order, kind, time }] of told.entries()) {
    const status = at % 40 === 5 ? 'fail' : 'success'
    record(state, siteOf.get(order.store_id) ?? 0, order, kind, { status, time, cost: 0 })
  }
}

const aboutOf = (kind: keyof typeof names, { id }: Order) => `${kind}:${id}`

function record(
  state: State,
  site_id: number,
  order: Order,
  kind: keyof typeof names,
  { status, time, cost }: Pick<SentSms, 'status' | 'cost'> & { time: number },
): void {
  state.smsRecords.push({
    id: state.smsRecords.length + 1,
    site_id,
    mobile: order.customer_mobile,
    name: names[kind],
    key: `laundry_${kind}`,
    sms_type_name: '云短信',
    status,
    send_time: time,
    create_time: time,
    about: aboutOf(kind, order),
    cost,
  })
}

const usedBy = (state: State, siteId: number) =>
  state.smsRecords.filter(({ site_id, status }) => site_id === siteId && status === 'success')

/** How many free messages are left. */
export const smsLeft = (state: State, siteId: number) => Math.max(0, freeQuota - usedBy(state, siteId).length)

/** Sends the customer a message, once, if the site has switched it on and can pay for it. */
export function notify(state: State, order: Order, kind: keyof typeof names): void {
  const siteId = state.stores.find(({ id }) => id === order.store_id)?.site_id ?? 0
  if (!order.customer_mobile || !state.smsSettings.get(siteId)?.[kind]) return
  const about = aboutOf(kind, order)
  if (state.smsRecords.some(sent => sent.about === about)) return
  const isFree = smsLeft(state, siteId) > 0
  const create_time = Math.floor(Date.now() / 1000)
  const entry = { create_time, biz_type: 'SMS_OVERAGE', remark: names[kind], biz_no: order.order_no }
  if (!isFree && !charge(state, siteId, unitPrice, entry)) return
  record(state, siteId, order, kind, { status: 'success', time: create_time, cost: isFree ? 0 : unitPrice })
}

export function smsRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/sms/account', 'laundry_sms_account_read', ({ account: { site_id } }): SmsAccount => {
    const sent = state.smsRecords.filter(
      record => record.site_id === site_id && record.send_time > Date.now() / 1000 - 30 * day,
    )
    const used = usedBy(state, site_id)
    return {
      included_quantity: freeQuota,
      used_quantity: used.length,
      remaining_quantity: smsLeft(state, site_id),
      month_accepted: sent.filter(({ status }) => status === 'success').length,
      month_failed: sent.filter(({ status }) => status === 'fail').length,
      pending_count: sent.filter(({ status }) => status === 'sending').length,
      billable_amount: yuan(sum(used.map(({ cost }) => cost))),
      unit_price: yuan(unitPrice),
      service_account: accountFigures(state, site_id),
      subscription: { name: '标准版' },
      billing_enabled: true,
    }
  })
  admin.get('laundry/sms/notifications', 'laundry_sms_notifications_read', ({ account }): SmsNotificationSettings => {
    const { consumption = true, pickup = true } = state.smsSettings.get(account.site_id) ?? {}
    return { consumption, pickup, can_edit: account.is_admin === 1 }
  })
  admin.put(
    'laundry/sms/notifications',
    'laundry_sms_notifications_read',
    ({ account, body }: Call<{ consumption: boolean; pickup: boolean }>) => {
      state.smsSettings.set(account.site_id, { consumption: body.consumption, pickup: body.pickup })
    },
  )
  admin.get('notice/sms/log', 'sms_notice_records', ({ account, query, lists }) => {
    const [from, to] = lists.create_time ?? []
    const dayOf = (seconds: number) => new Date(seconds * 1000).toLocaleDateString('sv-SE')
    const found = state.smsRecords.filter(
      ({ site_id, mobile, send_time }) =>
        site_id === account.site_id &&
        mobile.includes(query.mobile ?? '') &&
        (!from || !to || (dayOf(send_time) >= from && dayOf(send_time) <= to)),
    )
    return pageOf(found.toReversed(), query)
  })
}
