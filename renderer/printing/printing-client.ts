import type { DesktopApi, PrintConfig, PrintScope, SystemPrinter } from '../../bridge/desktop-api'
import { settings } from '../core/settings'

const printOperations = ['listPrinters', 'readPrintConfig', 'savePrintConfig', 'testPrinter', 'executePrint'] as const

export const printBridgeRestartMessage = '桌面打印模块尚未加载，请完全退出并重新启动客户端（仅刷新页面无效）'

/** Sent on the window, with the scope as its detail, when a store's printer settings were saved. */
export const printConfigChangedEvent = 'laundry:print-config-changed'

export const printScope = (siteId: number, storeId: number): PrintScope => ({
  server: settings.adminApiUrl,
  siteId,
  storeId,
})

export const isPrintBridgeReady = () =>
  printOperations.every(operation => typeof window.desktop?.[operation] === 'function')

function printBridge(): Pick<DesktopApi, (typeof printOperations)[number]> {
  if (!window.desktop || !isPrintBridgeReady()) throw new Error(printBridgeRestartMessage)
  return window.desktop
}

export const listLocalPrinters = async (): Promise<SystemPrinter[]> => printBridge().listPrinters()

/** Only plain records cross the bridge, so the scope is copied. */
export const readLocalPrintConfig = async ({ server, siteId, storeId }: PrintScope): Promise<PrintConfig> =>
  printBridge().readPrintConfig({ server, siteId, storeId })
