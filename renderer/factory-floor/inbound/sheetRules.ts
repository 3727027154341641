import type { FactoryHandover, FactoryHandoverItem, HandoverScanStatus } from '../../api/factory'
import { isScanOf } from '../../common/input/garmentCode'
import { matches } from '../../common/lists/matches'
import type { ScanOutcome } from '../scanning/useScanQueue'

export type RowFilter = 'all' | 'scanned' | 'difference' | 'pending'

const differences: HandoverScanStatus[] = ['MISSING', 'EXTRA', 'REJECTED']
export const isDifference = ({ scan_status }: FactoryHandoverItem) => differences.includes(scan_status)
/** Whether the garment was scanned and is in the factory, planned or not. */
export const isHere = ({ scan_status }: FactoryHandoverItem) => scan_status === 'SCANNED' || scan_status === 'EXTRA'

const passes: Record<RowFilter, (row: FactoryHandoverItem) => boolean> = {
  all: () => true,
  scanned: ({ scan_status }) => scan_status === 'SCANNED',
  difference: isDifference,
  pending: ({ scan_status }) => scan_status === 'PLANNED',
}

const labels: Record<RowFilter, string> = { all: '全部', scanned: '已扫描', difference: '差异', pending: '待扫描' }

export const rowFilters = (rows: readonly FactoryHandoverItem[]) =>
  (Object.keys(labels) as RowFilter[]).map(key => ({
    key,
    label: labels[key],
    count: rows.filter(passes[key]).length,
  }))

export function visibleRows(rows: readonly FactoryHandoverItem[], filter: RowFilter, search: string) {
  return rows
    .filter(passes[filter])
    .filter(({ item_code, service_name }) => matches(search, `${item_code} ${service_name ?? ''}`))
}

/**
 * Whether garments can still be scanned in. Even a sheet that was counted with differences takes those that were
 * missing.
 */
export const takesGarments = (sheet?: FactoryHandover) =>
  !!sheet?.can_receive && !['RECEIVED', 'CLOSED', 'CANCELLED'].includes(sheet.status)

const scannedRow = ({ items = [] }: FactoryHandover, code: string) =>
  items.find(({ item_code }) => isScanOf(code, item_code))

export const knowsScan = (sheet: FactoryHandover, code: string) => {
  const row = scannedRow(sheet, code)
  return !!row && (isHere(row) || row.scan_status === 'REJECTED')
}

/** What the back-end made of a scan, read from the sheet: it lists rejected garments, too. */
export function scanOutcome(sheet: FactoryHandover, code: string): ScanOutcome {
  const row = scannedRow(sheet, code)
  if (row?.scan_status === 'REJECTED') return { type: 'error', text: row.scan_status_name }
  if (row?.scan_status === 'EXTRA') return { type: 'warning', text: row.scan_status_name }
  return { type: 'success', text: '衣物扫码签收成功' }
}

export const scanTones: Partial<Record<string, string>> = { SCANNED: 'good', PLANNED: 'quiet', MISSING: 'attention' }
export const sheetTones: Partial<Record<string, string>> = {
  RECEIVED: 'good',
  DIFF: 'danger',
  CLOSED: 'quiet',
  CANCELLED: 'quiet',
}
