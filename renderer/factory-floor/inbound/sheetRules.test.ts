import { expect, test } from 'vitest'
import type { FactoryHandover, FactoryHandoverItem, HandoverScanStatus } from '../../api/factory'
import { knowsScan, rowFilters, scanOutcome, visibleRows } from './sheetRules'

const names = { PLANNED: '待扫描', SCANNED: '已签收', MISSING: '缺失', EXTRA: '额外衣物', REJECTED: '拒收' }
const row = (scan_status: HandoverScanStatus, item_code: string, service_name = '大衣') =>
  ({ scan_status, item_code, service_name, scan_status_name: names[scan_status] }) as FactoryHandoverItem

const rows = [
  row('PLANNED', 'LI1'),
  row('SCANNED', 'LI2', '衬衫'),
  row('MISSING', 'LI3'),
  row('EXTRA', 'LI4'),
  row('REJECTED', 'LI5', ''),
]

test('rows are counted and filtered by their state', () => {
  expect(rowFilters(rows).map(({ label, count }) => `${label} ${count}`)).toEqual([
    '全部 5',
    '已扫描 1',
    '差异 3',
    '待扫描 1',
  ])
  expect(visibleRows(rows, 'difference', '').map(({ item_code }) => item_code)).toEqual(['LI3', 'LI4', 'LI5'])
  expect(visibleRows(rows, 'all', ' li2 衬').map(({ item_code }) => item_code)).toEqual(['LI2'])
})

test.each([
  ['L1:S102:LI2', true, 'success', '衣物扫码签收成功'],
  ['L1:S102:LI4', true, 'warning', '额外衣物'],
  ['L1:S101:LI5', true, 'error', '拒收'],
  ['L1:S102:LI1', false, 'success', '衣物扫码签收成功'],
  ['L1:S102:LI3', false, 'success', '衣物扫码签收成功'],
])('%s is on the sheet: %s; it is told as %s: %s', (code, isKnown, type, text) => {
  const sheet = { items: rows } as FactoryHandover
  expect(knowsScan(sheet, code)).toBe(isKnown)
  expect(scanOutcome(sheet, code)).toEqual({ type, text })
})
