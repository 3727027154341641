import type { PrintConfig, PrinterRole, SystemPrinter } from '../../../bridge/desktop-api'

export type PrinterDetectState = 'checking' | 'unconfigured' | 'detected' | 'missing' | 'failed'

export interface PrinterStatus {
  role: PrinterRole
  label: string
  deviceName: string
  state: PrinterDetectState
}

const printerRoleDefinitions: Pick<PrinterStatus, 'role' | 'label'>[] = [
  { role: 'washLabel', label: '水洗唛打印机' },
  { role: 'receipt', label: '小票打印机' },
  { role: 'garmentTag', label: '标签打印机' },
]

export const printerStatusLabels: Record<PrinterDetectState, string> = {
  checking: '检测中',
  unconfigured: '未配置',
  detected: '已检测',
  missing: '未检测',
  failed: '检测失败',
}

export const createPrinterStatuses = (state: PrinterDetectState): PrinterStatus[] =>
  printerRoleDefinitions.map(definition => ({ ...definition, deviceName: '', state }))

const normalizePrinterName = (name: string) => name.trim().toLocaleLowerCase()

/** Only the name counts: a printer that is switched off in the settings is there all the same. */
export function resolvePrinterStatuses(
  config: Record<PrinterRole, Pick<PrintConfig[PrinterRole], 'deviceName'>>,
  printers: Pick<SystemPrinter, 'name'>[],
): PrinterStatus[] {
  const installed = new Set(printers.map(({ name }) => normalizePrinterName(name)))
  return printerRoleDefinitions.map(definition => {
    const deviceName = config[definition.role].deviceName.trim()
    const found = installed.has(normalizePrinterName(deviceName)) ? 'detected' : 'missing'
    return { ...definition, deviceName, state: deviceName ? found : 'unconfigured' }
  })
}
