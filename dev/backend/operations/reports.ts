import type {
  IncomeReport,
  MemberReport,
  OrderCounts,
  OrderReport,
  OverviewReport,
} from '../../../renderer/api/reports'
import { countDays, shiftDay, todayChina } from '../../../renderer/common/values/days'
import { payTypeNames } from '../../../renderer/common/values/payTypeNames'
import type { Account } from '../accounts/accounts'
import { startOfDay } from '../days'
import { pageOf, Refusal, type Routes } from '../frame'
import { cents, sum, yuan } from '../money'
import type { Order } from '../orders/orders'
import type { State } from '../state'
import { isValid, moneyOf, type Movement, ordersOf, payableOf, type Receipt, type Span, total, within } from './books'
import { statusCounts } from './statusCounts'

const day = 86_400

/** The days that were asked for, each with the matching day of the period before. */
function daysOf({ start_date = '', end_date = '' }: Record<string, string>) {
  const count = countDays(start_date, end_date)
  if (!(count >= 1)) throw new Refusal('日期范围无效')
  if (count > 90) throw new Refusal('一次最多查询 90 天')
  if (end_date > todayChina()) throw new Refusal('结束日期不能晚于今天')
  const start = Date.parse(start_date) / 1000 - 8 * 3600
  const days = Array.from({ length: count }, (_, at) => {
    const from = start + at * day
    return {
      date: shiftDay(start_date, at),
      previous_date: shiftDay(start_date, at - count),
      now: { from, to: from + day },
      before: { from: from - count * day, to: from - (count - 1) * day },
    }
  })
  const length = count * day
  return { days, now: { from: start, to: start + length }, before: { from: start - length, to: start } }
}

/** The stores whose reports the user may read, as owner or manager; with `storeId` only that one. */
function storesFor(account: Account, storeId: number): number[] {
  const managed = Object.keys(account.stores)
    .map(Number)
    .filter(id => account.stores[id] !== 'STORE_STAFF')
  if (storeId && !managed.includes(storeId)) throw new Refusal('没有该门店的报表权限', 403)
  return storeId ? [storeId] : managed
}

type Money = ReturnType<typeof moneyOf>
const net = ({ receipts, refunds }: Money) => total(receipts) - total(refunds)
const during = ({ receipts, refunds }: Money, span: Span): Money => ({
  receipts: receipts.filter(({ time }) => within(span, time)),
  refunds: refunds.filter(({ time }) => within(span, time)),
})
const ofStore = ({ receipts, refunds }: Money, store: number): Money => {
  const isHere = ({ store_id }: Movement) => store_id === store
  return { receipts: receipts.filter(isHere), refunds: refunds.filter(isHere) }
}
const compared = <T, Value>(current: T, previous: T, read: (one: T) => Value) => ({
  current: read(current),
  previous: read(previous),
})

const washed = (orders: Order[]) =>
  orders.filter(isValid).flatMap(({ items }) => items.filter(({ item_status }) => item_status !== 'CANCELLED'))

const counts = (orders: Order[]): OrderCounts => ({
  order_count: orders.length,
  valid_order_count: orders.filter(isValid).length,
  canceled_order_count: orders.filter(order => !isValid(order)).length,
  item_count: washed(orders).length,
})

export function reportRoutes({ admin }: Routes, state: State) {
  const asOf = () => ({ as_of: Math.floor(Date.now() / 1000) })

  admin.get('laundry/report/overview', 'laundry_report_overview', ({ account, query }): OverviewReport => {
    const stores = storesFor(account, Number(query.store_id))
    const { days, now, before } = daysOf(query)
    const [orders, earlierOrders] = [ordersOf(state, stores, now), ordersOf(state, stores, before)]
    const [money, earlierMoney] = [moneyOf(state, stores, now), moneyOf(state, stores, before)]
    const joined = (span: Span) =>
      membersOf(state, stores).filter(({ create_time }) => within(span, create_time)).length

    return {
      metrics: {
        order_count: compared(orders, earlierOrders, ({ length }) => length),
        net_receipts: compared(money, earlierMoney, one => yuan(net(one))),
        new_member_count: compared(now, before, joined),
        item_count: compared(orders, earlierOrders, one => washed(one).length),
        order_receivable: compared(orders, earlierOrders, one => yuan(payableOf(one))),
        gross_receipts: compared(money, earlierMoney, one => yuan(total(one.receipts))),
        refund_amount: compared(money, earlierMoney, one => yuan(total(one.refunds))),
      },
      income_trend: days.map(({ date, previous_date, ...spans }) => ({
        date,
        previous_date,
        net_receipts: yuan(net(during(money, spans.now))),
        previous_net_receipts: yuan(net(during(earlierMoney, spans.before))),
      })),
      order_status_distribution: statusCounts(orders),
      service_top10: popular(orders),
      store_ranking: stores
        .map(store => {
          const own = ofStore(money, store)
          return {
            store_id: store,
            store_name: state.stores.find(({ id }) => id === store)?.store_name ?? '',
            order_count: orders.filter(({ store_id }) => store_id === store).length,
            gross_receipts: yuan(total(own.receipts)),
            refund_amount: yuan(total(own.refunds)),
            net_receipts: yuan(net(own)),
          }
        })
        .sort((one, other) => Number(other.net_receipts) - Number(one.net_receipts))
        .slice(0, 10),
      range: asOf(),
    }
  })

  admin.get('laundry/report/orders', 'laundry_report_orders', ({ account, query }): OrderReport => {
    const { days, now } = daysOf(query)
    const orders = ordersOf(state, storesFor(account, Number(query.store_id)), now)
    const all = counts(orders)
    return {
      metrics: {
        ...all,
        cancellation_rate: ((all.canceled_order_count / (all.order_count || 1)) * 100).toFixed(2),
      },
      daily_trend: days.map(one => ({
        date: one.date,
        ...counts(orders.filter(({ create_time }) => within(one.now, create_time))),
      })),
      status_distribution: statusCounts(orders),
      // Every order comes from the counter, and is fetched there.
      source_distribution: [{ source: 'POS', name: '门店收银', count: orders.length }],
      fulfillment_distribution: [{ fulfillment_type: 'STORE', name: '到店取送', count: orders.length }],
      range: asOf(),
    }
  })

  admin.get('laundry/report/income', 'laundry_report_income', ({ account, query }): IncomeReport => {
    const stores = storesFor(account, Number(query.store_id))
    const { days, now, before } = daysOf(query)
    const [money, earlier] = [moneyOf(state, stores, now), moneyOf(state, stores, before)]
    const part = (name: string, isPart: (receipt: Receipt) => boolean) => {
      const found = money.receipts.filter(isPart)
      return { name, count: found.length, amount: yuan(total(found)) }
    }
    return {
      metrics: {
        gross_receipts: compared(money, earlier, one => yuan(total(one.receipts))),
        refund_amount: compared(money, earlier, one => yuan(total(one.refunds))),
        net_receipts: compared(money, earlier, one => yuan(net(one))),
        payment_count: compared(money, earlier, one => one.receipts.length),
      },
      daily_trend: days.map(({ date, previous_date, ...spans }) => {
        const own = during(money, spans.now)
        return {
          date,
          previous_date,
          gross_receipts: yuan(total(own.receipts)),
          refund_amount: yuan(total(own.refunds)),
          net_receipts: yuan(net(own)),
          previous_net_receipts: yuan(net(during(earlier, spans.before))),
          payment_count: own.receipts.length,
          refund_count: own.refunds.length,
        }
      }),
      payment_method_distribution: (['WECHAT', 'ALIPAY', 'CASH', 'BALANCE', 'POINTS', 'OTHER'] as const).map(type => ({
        pay_type: type,
        ...part(payTypeNames[type], ({ pay_type }) => pay_type === type),
      })),
      payment_scene_distribution: [
        { pay_scene: 'ORDER', ...part('开单收款', ({ pay_scene }) => pay_scene === 'ORDER') },
        { pay_scene: 'PICKUP', ...part('取衣补款', ({ pay_scene }) => pay_scene === 'PICKUP') },
      ],
      range: asOf(),
    }
  })

  admin.get('laundry/report/members', 'laundry_report_members', ({ account, query }): MemberReport => {
    const { days, now } = daysOf(query)
    const members = membersOf(state, storesFor(account, Number(query.store_id)))
    const joined = (span: Span) => members.filter(({ create_time }) => within(span, create_time))
    const as_of = Math.floor(Date.now() / 1000)
    const midnight = startOfDay(as_of)
    const page = pageOf(joined(now).reverse(), query)
    return {
      metrics: {
        member_count: members.length,
        today_new_count: joined({ from: midnight, to: midnight + day }).length,
        active_member_count: members.filter(({ status }) => status === 1).length,
        stored_balance: yuan(sum(members.map(({ balance }) => cents(balance)))),
      },
      new_member_trend: days.map(({ date, previous_date, ...spans }) => ({
        date,
        previous_date,
        current_count: joined(spans.now).length,
        previous_count: joined(spans.before).length,
      })),
      new_member_page: {
        ...page,
        per_page: Number(query.limit),
        data: page.data.map(({ member_id, create_time, member_no, nickname, mobile, register_store_id, status }) => ({
          member_id,
          create_time,
          member_no,
          nickname,
          mobile_masked: mobile.replace(/^(...)....(....)$/, '$1****$2'),
          register_store_name: state.stores.find(({ id }) => id === register_store_id)?.store_name ?? '',
          status,
          status_name: status === 1 ? '正常' : '已停用',
        })),
      },
      range: { start_date: query.start_date ?? '', end_date: query.end_date ?? '', today: todayChina(), as_of },
    }
  })
}

const membersOf = (state: State, stores: number[]) =>
  state.members.filter(({ register_store_id }) => stores.includes(register_store_id))

/** The ten services that were ordered most often. */
function popular(orders: Order[]): OverviewReport['service_top10'] {
  const found = new Map<number, OverviewReport['service_top10'][number]>()
  for (const { service_item_id, service_name } of washed(orders)) {
    const one = found.get(service_item_id) ?? { service_item_id, service_name, item_count: 0 }
    one.item_count++
    found.set(service_item_id, one)
  }
  return [...found.values()].sort((one, other) => other.item_count - one.item_count).slice(0, 10)
}
