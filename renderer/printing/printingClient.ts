// The page's way to this computer's printers and to each store's settings for them.
import type {
  DesktopApi,
  PrintConfig,
  PrinterRole,
  PrinterRoleConfig,
  PrintJob,
  PrintResult,
  PrintScope,
  PrintTemplateCode,
  SystemPrinter,
} from '../../bridge/desktop-api'
import { templateRoles } from '../../bridge/print-templates'
import { settings } from '../core/settings'

const printOperations = ['listPrinters', 'readPrintConfig', 'savePrintConfig', 'testPrinter', 'executePrint'] as const

export const printBridgeRestartMessage = '桌面打印模块尚未加载，请完全退出并重新启动客户端（仅刷新页面无效）'

/** Sent on the window, with the scope as its detail, when a store's printer settings were saved. */
export const printConfigChangedEvent = 'laundry:print-config-changed'

const printerRoles = Object.values(templateRoles)

/** A template that this version doesn't know is treated as a garment tag, until the host refuses to print it. */
export const roleOfTemplate = (template: PrintTemplateCode): PrinterRole => templateRoles[template] ?? 'garmentTag'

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

// Screens hold their records reactively, but only plain ones cross the bridge: hence the copies.
const printScopeSnapshot = ({ server, siteId, storeId }: PrintScope): PrintScope => ({ server, siteId, storeId })

const printConfigSnapshot = ({ receipt, washLabel, garmentTag }: PrintConfig): PrintConfig => ({
  version: 1,
  receipt: { ...receipt },
  washLabel: { ...washLabel },
  garmentTag: { ...garmentTag },
})

export const listLocalPrinters = async (): Promise<SystemPrinter[]> => printBridge().listPrinters()

export const readLocalPrintConfig = async (scope: PrintScope): Promise<PrintConfig> =>
  printBridge().readPrintConfig(printScopeSnapshot(scope))

/** Answers with the settings as they are now stored; what can't be read back unchanged counts as not saved. */
export async function saveLocalPrintConfig(scope: PrintScope, config: PrintConfig): Promise<PrintConfig> {
  const written = await printBridge().savePrintConfig(printScopeSnapshot(scope), printConfigSnapshot(config))
  const stored = await readLocalPrintConfig(scope)
  if (!printConfigsEqual(written, stored)) throw new Error('本机打印配置写入后校验失败，请重试')
  window.dispatchEvent(new CustomEvent(printConfigChangedEvent, { detail: scope }))
  return stored
}

function printConfigsEqual(one: PrintConfig, other: PrintConfig): boolean {
  const fields = Object.keys(one.receipt) as (keyof PrinterRoleConfig)[]
  const isSame = (role: PrinterRole) => fields.every(field => one[role][field] === other[role][field])
  return one.version === other.version && printerRoles.every(isSame)
}

export const testLocalPrinter = async (scope: PrintScope, role: PrinterRole): Promise<PrintResult> =>
  printBridge().testPrinter(printScopeSnapshot(scope), role)

export const executeLocalPrint = async (scope: PrintScope, job: PrintJob): Promise<PrintResult> =>
  printBridge().executePrint(printScopeSnapshot(scope), JSON.parse(JSON.stringify(job)))

/** Compares the names that the system uses, not those that it displays. */
export function hasInstalledPrinter(printers: readonly Pick<SystemPrinter, 'name'>[], deviceName: string): boolean {
  const plain = (name: string) => name.trim().toLocaleLowerCase()
  return printers.some(({ name }) => plain(name) === plain(deviceName))
}
