import type { FactoryHandover, FactoryHandoverItem, HandoverScanStatus } from '../../../renderer/api/factory'
import type { Account } from '../accounts/accounts'
import { addLog, type FactoryOrder, mayRead, reach } from '../factoryOrders/factoryOrders'
import { type Call, Refusal, type Routes } from '../frame'
import { garmentWithCode } from '../orders/orders'
import { partnershipOf } from '../partnerships/partnerships'
import type { State } from '../state'
import { follow } from './follow'

const statusNames: Record<HandoverScanStatus, string> = {
  PLANNED: '待扫描',
  SCANNED: '已签收',
  MISSING: '缺失',
  EXTRA: '额外衣物',
  REJECTED: '拒收',
}

export function checkInRoutes({ admin }: Routes, state: State) {
  admin.get(
    'laundry/factory/handover/:id',
    'laundry_factory_handover_info',
    ({ account, id }): FactoryHandover => sheetOf(state, account, id).sheet,
  )
  admin.post(
    'laundry/factory/handover/:id/scan',
    'laundry_factory_handover_scan',
    ({ account, id, body }: Call<{ qr_code: string; remark: string }>): FactoryHandover =>
      scanIn(state, ownSheet(state, account, id), body.qr_code),
  )
  admin.post(
    'laundry/factory/handover/:id/complete',
    'laundry_factory_handover_complete',
    ({ account, id }): FactoryHandover => complete(ownSheet(state, account, id), account.real_name),
  )
}

interface Counted {
  order: FactoryOrder
  sheet: FactoryHandover
}

function sheetOf(state: State, account: Account, id: number): Counted {
  for (const order of state.factoryOrders) {
    const sheet = order.handovers.find(sheet => sheet.id === id)
    if (sheet && mayRead(state, account, order)) return { order, sheet }
  }
  throw new Refusal('交接单不存在或无权查看', 404)
}

/** The sheet of a bag, if the user works in the factory that it was sent to. */
function ownSheet(state: State, account: Account, id: number): Counted {
  const found = sheetOf(state, account, id)
  const factory = partnershipOf(state, found.order.partner_id)?.factory_id ?? 0
  if (found.sheet.handover_type !== 'SEND_TO_FACTORY' || !account.factories.includes(factory)) {
    throw new Refusal('没有该工厂的操作权限', 403)
  }
  return found
}

/** Marks a garment on the sheet as scanned. An unplanned one is added to the sheet, but not checked in. */
function scanIn(state: State, { order, sheet }: Counted, code: string): FactoryHandover {
  const { order: customer, garment } = garmentWithCode(state, code)
  const rows = (sheet.items ??= [])
  const known = rows.find(({ item_code }) => item_code === garment.item_code)
  if (known && known.scan_status !== 'PLANNED' && known.scan_status !== 'MISSING') return sheet
  if (!sheet.can_receive) throw new Refusal('该交接单已完成签收', 409)
  const now = Math.floor(Date.now() / 1000)
  if (known) {
    mark(known, 'SCANNED', now)
    const sent = order.items.find(({ id }) => id === known.factory_order_item_id)
    if (sent) reach(sent, 'FACTORY_RECEIVED', now)
  } else {
    const isOfStore = customer.store_id === order.store_id
    const scan_status = isOfStore ? 'EXTRA' : 'REJECTED'
    rows.push({
      id: sheet.id * 1000 + rows.length + 1,
      factory_order_item_id: 0,
      item_code: garment.item_code,
      service_name: isOfStore ? garment.service_name : '',
      wash_method_name: garment.wash_method_name,
      service_level_name: garment.service_level_name,
      scan_status,
      scan_status_name: statusNames[scan_status],
      scan_time: now,
      remark: isOfStore ? '不在本次送厂计划内' : '不属于该送厂门店',
    })
  }
  return count(sheet)
}

function mark(row: FactoryHandoverItem, status: HandoverScanStatus, now: number): void {
  row.scan_status = status
  row.scan_status_name = statusNames[status]
  row.scan_time = now
}

function count(sheet: FactoryHandover): FactoryHandover {
  const countOf = (...statuses: HandoverScanStatus[]) =>
    (sheet.items ?? []).filter(({ scan_status }) => statuses.includes(scan_status)).length
  sheet.actual_count = countOf('SCANNED', 'EXTRA')
  sheet.diff_count = countOf('MISSING', 'EXTRA', 'REJECTED')
  return sheet
}

/** Ends the count. A sheet with differences stays open, until it is counted again with nothing missing. */
function complete({ order, sheet }: Counted, by: string): FactoryHandover {
  if (!sheet.can_receive) throw new Refusal('该交接单已完成签收', 409)
  const now = Math.floor(Date.now() / 1000)
  const rows = sheet.items ?? []
  for (const row of rows) if (row.scan_status === 'PLANNED') mark(row, 'MISSING', 0)
  count(sheet)
  const isMissing = rows.some(({ scan_status }) => scan_status === 'MISSING')
  if (sheet.diff_count && (isMissing || sheet.status !== 'DIFF')) {
    Object.assign(sheet, { status: 'DIFF', status_name: '有差异' })
    addLog(order, 'FACTORY_RECEIVE_DIFF', by, now)
    return sheet
  }
  Object.assign(sheet, { status: 'RECEIVED', status_name: '已签收', can_receive: false })
  order.factory_receive_time = now
  addLog(order, 'FACTORY_RECEIVE', by, now)
  follow(order)
  return sheet
}
