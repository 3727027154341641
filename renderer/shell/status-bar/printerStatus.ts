import type { PrintConfig, PrinterRole, SystemPrinter } from '../../../bridge/desktop-api'
import { roles } from '../../printing/printerRoleTable'
import { hasInstalledPrinter } from '../../printing/printingClient'

export type PrinterDetectState = 'checking' | 'unconfigured' | 'detected' | 'missing' | 'failed'

export interface PrinterStatus {
  role: PrinterRole
  label: string
  deviceName: string
  state: PrinterDetectState
}

export const printerStatusLabels: Record<PrinterDetectState, string> = {
  checking: '检测中',
  unconfigured: '未配置',
  detected: '已检测',
  missing: '未检测',
  failed: '检测失败',
}

export const createPrinterStatuses = (state: PrinterDetectState): PrinterStatus[] =>
  roles.map(({ key, label }) => ({ role: key, label, deviceName: '', state }))

/** Only the name counts: a printer that is switched off in the settings is there all the same. */
export function resolvePrinterStatuses(
  config: Record<PrinterRole, Pick<PrintConfig[PrinterRole], 'deviceName'>>,
  printers: Pick<SystemPrinter, 'name'>[],
): PrinterStatus[] {
  return roles.map(({ key, label }) => {
    const deviceName = config[key].deviceName.trim()
    const found = hasInstalledPrinter(printers, deviceName) ? 'detected' : 'missing'
    return { role: key, label, deviceName, state: deviceName ? found : 'unconfigured' }
  })
}
