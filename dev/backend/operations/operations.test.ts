import { afterAll, beforeAll, expect, test } from 'vitest'
import type { DashboardSummary } from '../../../renderer/api/dashboard'
import type { IncomeReport, OrderReport, OverviewReport } from '../../../renderer/api/reports'
import type { ShiftRecord, ShiftStatement } from '../../../renderer/api/shifts'
import { todayChina } from '../../../renderer/common/values/days'
import { addOrder } from '../orders/addOrder'
import { cancelOrder, succeed } from '../orders/cancellation'
import { recordPayments } from '../orders/payments'
import { type Backend, startBackend } from '../server'
import { signIn } from '../signIn'
import { moneyOf, total } from './books'

let backend: Backend
beforeAll(async () => {
  backend = await startBackend({ port: 0 })
})
afterAll(() => backend.stop())

const leg = (at: number, amount: string) => ({
  pay_type: 'CASH' as const,
  amount,
  payment_no: `POS${`${at}`.padStart(32, 'a')}`,
})

test('a payment or refund belongs to the second in which it succeeded, and to one span only', () => {
  const { state } = backend
  const order = addOrder(state, { services: ['西裤'], progress: 'new', hoursAgo: 20_000 })
  const time = order.create_time + 500 * 3600 + 7
  recordPayments(state, order, [leg(1, order.payable_amount)], 'PICKUP', time)
  order.payments[0]!.trade_id = 1
  const refund = cancelOrder(state, order, '顾客取消', time + 10)!
  const during = (from: number, to: number) => {
    const { receipts, refunds } = moneyOf(state, [21], { from, to })
    return [receipts, refunds].map(total)
  }
  const cents = Number(order.payable_amount) * 100
  expect([during(time - 5, time), during(time, time + 5)]).toEqual([
    [0, 0],
    [cents, 0],
  ])
  expect(during(time + 5, time + 100)).toEqual([0, 0])
  succeed(order, refund, time + 50)
  expect([during(time + 49, time + 50), during(time + 50, time + 51)]).toEqual([
    [0, 0],
    [0, cents],
  ])
})

test('home, reports and shift tell the same sums; a closed shift keeps its own', async () => {
  const { state } = backend
  const owner = await signIn(backend, 'chain-owner')
  const day = `start_date=${todayChina()}&end_date=${todayChina()}&store_id=23`
  const opened = await owner<ShiftRecord>('laundry/store/23/shift/open', { remark: '' })
  expect(await owner('laundry/store/23/shift/open', { remark: '' })).toMatchObject({ code: 409 })
  const owing = addOrder(state, { store_id: 23, services: ['西裤'], progress: 'new', hoursAgo: 50 })
  recordPayments(state, owing, [leg(2, owing.payable_amount)])
  addOrder(state, { store_id: 23, services: ['长袖衬衫'], progress: 'cancelled' })

  const path = `laundry/store/23/shift/${opened.data.id}`
  const { data: home } = await owner<DashboardSummary>('laundry/dashboard/summary?store_id=23')
  const { data: overview } = await owner<OverviewReport>(`laundry/report/overview?${day}`)
  const { data: income } = await owner<IncomeReport>(`laundry/report/income?${day}`)
  const { data: orders } = await owner<OrderReport>(`laundry/report/orders?${day}`)
  const { data: shift } = await owner<ShiftStatement>(`${path}/preview`)
  const net = home.metrics.today_net_receipts?.current
  expect(Number(net)).toBeGreaterThanOrEqual(Number(owing.payable_amount))
  expect([overview.metrics.net_receipts.current, income.metrics.net_receipts.current, shift.net_amount]).toEqual([
    net,
    net,
    net,
  ])
  expect(orders.metrics.order_count).toBe(home.metrics.today_order_count.current)
  expect(orders.metrics.valid_order_count).toBe(shift.order_count)

  const { data: closed } = await owner<ShiftStatement>(`${path}/close`, { remark: '' })
  expect(await owner(`${path}/close`, { remark: '' })).toMatchObject({ code: 409 })
  const { data: next } = await owner<ShiftRecord>('laundry/store/23/shift/open', { remark: '' })
  expect(next.start_time).toBe(closed.end_time)
  addOrder(state, { store_id: 23, services: ['西裤'], progress: 'paid' })
  expect((await owner<ShiftStatement>(path)).data).toEqual(closed)
})

test('staff don’t get the store’s money, and reports only of stores that they run', async () => {
  const [clerk, manager] = [await signIn(backend, 'chain-clerk'), await signIn(backend, 'chain-manager')]
  const { data } = await clerk<DashboardSummary>('laundry/dashboard/summary?store_id=21')
  expect(data.finance_visible).toBe(false)
  expect(JSON.stringify(data)).not.toContain('receipts')
  const day = `start_date=${todayChina()}&end_date=${todayChina()}`
  expect(await manager(`laundry/report/overview?${day}&store_id=23`)).toMatchObject({ code: 403 })
  expect((await manager<OverviewReport>(`laundry/report/overview?${day}&store_id=0`)).data.store_ranking).toHaveLength(
    2,
  )
})
