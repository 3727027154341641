import type { ShiftFigures, ShiftRecord, ShiftStatement } from '../../../renderer/api/shifts'
import type { Account } from '../accounts/accounts'
import { nextOfDay, startOfDay } from '../days'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { yuan } from '../money'
import type { State } from '../state'
import { storeOf } from '../stores/stores'
import { isValid, moneyOf, ordersOf, payableOf, type Span, total } from './books'

declare module '../state' {
  interface State {
    /** The oldest first. In each store only the last shift can still be running. */
    shifts: Shift[]
  }
}

export interface Shift extends Pick<ShiftRecord, 'id' | 'shift_no' | 'start_time' | 'user_id' | 'remark'> {
  store_id: number
  /** The statement of a closed shift, which never changes. */
  result?: ShiftStatement
}

const hour = 3600
const day = 24 * hour

/** Adds six weeks of closed shifts, and a running one for today. The store at the university has none. */
export function seedShifts(state: State): void {
  state.shifts = []
  const now = Math.floor(Date.now() / 1000)
  const staff = [
    [11, 1001],
    [21, 1004],
    [22, 1003],
  ] as const
  for (const [store_id, uid] of staff) {
    for (let ago = 42; ago > 0; ago--) {
      const midnight = startOfDay(now) - ago * day
      const shift = openShift(state, store_id, uid, '早班', midnight)
      closeShift(state, shift, uid, ago % 9 ? '' : '零钱已补足', midnight + 21 * hour)
    }
    openShift(state, store_id, uid, '早班', now)
  }
}

/** Opens a shift. A store's first one counts from midnight, the others from the end of the one before. */
function openShift(state: State, store_id: number, user_id: number, remark: string, now = Date.now() / 1000): Shift {
  const last = state.shifts.findLast(shift => shift.store_id === store_id)
  if (last && !last.result) throw new Refusal('当前门店已有进行中的班次', 409)
  const shift: Shift = {
    id: state.shifts.length + 1,
    store_id,
    shift_no: nextOfDay(state, 'BC', now),
    start_time: last?.result?.end_time ?? startOfDay(now),
    user_id,
    remark,
  }
  state.shifts.push(shift)
  return shift
}

function closeShift(state: State, shift: Shift, user_id: number, remark: string, now = Date.now() / 1000) {
  if (shift.result) throw new Refusal('该班次已完成交班，结果不能修改', 409)
  const end_time = Math.max(shift.start_time, Math.floor(now))
  const { shift_no, start_time, store_id } = shift
  shift.result = {
    status: 'CLOSED',
    is_snapshot: true,
    shift_no,
    start_time,
    end_time,
    user_id,
    remark,
    ...figures(state, store_id, { from: start_time, to: end_time }),
  }
  return shift.result
}

/** The statement of a closed shift, or the current figures of a running one, including this second. */
function statement(state: State, shift: Shift): ShiftStatement {
  if (shift.result) return shift.result
  const { store_id, shift_no, start_time, user_id, remark } = shift
  const end_time = Math.floor(Date.now() / 1000)
  return {
    status: 'OPEN',
    is_snapshot: false,
    shift_no,
    start_time,
    end_time,
    user_id,
    remark,
    ...figures(state, store_id, { from: start_time, to: end_time + 1 }),
  }
}

function figures(state: State, store: number, span: Span): ShiftFigures {
  const orders = ordersOf(state, [store], span).filter(isValid)
  const { receipts, refunds } = moneyOf(state, [store], span)
  const paidBy = (type: string) => yuan(total(receipts.filter(({ pay_type }) => pay_type === type)))
  return {
    order_count: orders.length,
    payable_amount: yuan(payableOf(orders)),
    total_amount: yuan(total(receipts)),
    refund_amount: yuan(total(refunds)),
    net_amount: yuan(total(receipts) - total(refunds)),
    cash_amount: paidBy('CASH'),
    wechat_amount: paidBy('WECHAT'),
    alipay_amount: paidBy('ALIPAY'),
    balance_amount: paidBy('BALANCE'),
    points_amount: paidBy('POINTS'),
    other_amount: paidBy('OTHER'),
  }
}

const record = ({ id, shift_no, start_time, user_id, remark, result }: Shift): ShiftRecord =>
  result
    ? { id, ...result }
    : { id, shift_no, status: 'OPEN', start_time, end_time: 0, user_id, remark, is_snapshot: false }

export function shiftRoutes({ admin }: Routes, state: State) {
  const shiftsOf = (account: Account, storeId = '') => {
    const store = storeOf(state, account, Number(storeId))
    return state.shifts.filter(({ store_id }) => store_id === store.id)
  }
  const shiftOf = ({ account, params, id }: Call): Shift => {
    const shift = shiftsOf(account, params.storeId).find(shift => shift.id === id)
    if (!shift) throw new Refusal('班次不存在')
    return shift
  }

  admin.get('laundry/store/:storeId/shift/current', 'laundry_shift_current', ({ account, params }) => {
    const last = shiftsOf(account, params.storeId).at(-1)
    return last && !last.result ? record(last) : null
  })
  admin.post(
    'laundry/store/:storeId/shift/open',
    'laundry_shift_open',
    ({ account, params, body }: Call<{ remark: string }>) => {
      const store = storeOf(state, account, Number(params.storeId))
      if (store.status !== 1) throw new Refusal('门店已停用，不能开班')
      return record(openShift(state, store.id, account.uid, body.remark))
    },
  )
  admin.get('laundry/store/:storeId/shift', 'laundry_shift_list', ({ account, params, query }) =>
    pageOf(
      shiftsOf(account, params.storeId)
        .map(record)
        .filter(({ status }) => !query.status || status === query.status)
        .reverse(),
      query,
    ),
  )
  admin.get('laundry/store/:storeId/shift/:id', 'laundry_shift_info', call => {
    const { result } = shiftOf(call)
    if (!result) throw new Refusal('该班次尚未交班')
    return result
  })
  admin.get('laundry/store/:storeId/shift/:id/preview', 'laundry_shift_preview', call =>
    statement(state, shiftOf(call)),
  )
  admin.post('laundry/store/:storeId/shift/:id/close', 'laundry_shift_close', (call: Call<{ remark: string }>) =>
    closeShift(state, shiftOf(call), call.account.uid, call.body.remark),
  )
}
