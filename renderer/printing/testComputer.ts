import type { DesktopApi, PrintConfig, PrinterRoleConfig } from '../../bridge/desktop-api'

type PrintBridge = Pick<
  DesktopApi,
  'listPrinters' | 'readPrintConfig' | 'savePrintConfig' | 'testPrinter' | 'executePrint'
>

export const role = (changes: Partial<PrinterRoleConfig> = {}): PrinterRoleConfig => ({
  deviceName: 'XP-58',
  enabled: true,
  autoPrint: true,
  copies: 2,
  paperWidthMm: 58,
  paperHeightMm: 200,
  showPrice: true,
  showMobile: true,
  ...changes,
})

/** For tests: a computer with one printer. It keeps each store's settings, and notes what it is asked to do. */
export function testComputer(start: Partial<PrintConfig> = {}) {
  const done: string[] = []
  const saved = new Map<number, PrintConfig>()
  const printed = { success: true, deviceName: 'XP-58', copies: 2 }
  // What crosses the bridge is cloned, which fails for reactive records.
  const desktop: PrintBridge = {
    async listPrinters() {
      done.push('list')
      return [{ name: 'xp-58 ', displayName: '小票机', description: '', status: 0, isDefault: true }]
    },
    async readPrintConfig(scope) {
      done.push('read')
      const defaults = { version: 1 as const, receipt: role(), washLabel: role(), garmentTag: role(), ...start }
      return structuredClone(saved.get(scope.storeId) ?? defaults)
    },
    async savePrintConfig(scope, config) {
      done.push('save')
      const { receipt, ...rest } = structuredClone(config)
      const stored = { ...rest, receipt: { ...receipt, deviceName: receipt.deviceName.trim() } }
      saved.set(scope.storeId, stored)
      return structuredClone(stored)
    },
    async testPrinter(_scope, printerRole) {
      done.push(`test ${printerRole}`)
      return printed
    },
    async executePrint(_scope, job) {
      done.push(structuredClone(job).templateCode)
      return printed
    },
  }
  window.desktop = desktop as DesktopApi
  return { desktop, done }
}
