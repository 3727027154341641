import { app, type WebContents } from 'electron'
import { copyFile } from 'node:fs/promises'
import { join } from 'node:path'
import { defaultPrintConfig } from '../../bridge/default-print-config'
import type { PrintConfig, SystemPrinter } from '../../bridge/desktop-api'
import { readWhenFree, writeFileAtomically } from '../atomic-file'
import { isObject } from '../is-object'
import { serialQueue } from '../serial-queue'
import { unlessMissing } from '../unless-missing'
import { defaultPrinterName } from './default-printer'
import { normalizeConfig, normalizeScope, scopeKey } from './print-settings'

const damagedMessage = '本地打印配置损坏，请在打印设置中恢复默认配置'
const configPath = () => join(app.getPath('userData'), 'printer-config-v1.json')
const writeInTurn = serialQueue()

export async function listSystemPrinters(page: Pick<WebContents, 'getPrintersAsync'>): Promise<SystemPrinter[]> {
  const [printers, defaultName] = await Promise.all([page.getPrintersAsync(), defaultPrinterName()])
  return printers.map(({ name, displayName, description }) => ({
    name,
    displayName: displayName || name,
    description: description || '',
    status: 0, // Electron no longer tells the status.
    isDefault: name === defaultName,
  }))
}

export async function readPrintConfig(scope: unknown): Promise<PrintConfig> {
  const key = scopeKey(normalizeScope(scope))
  const scopes = await readScopes()
  if (!scopes) throw new Error(damagedMessage)
  const saved = scopes[key]
  if (saved == null) return defaultPrintConfig()
  return normalizeConfig(isObject(saved) ? saved.config : undefined)
}

/** Also replaces a damaged file. A copy of that is kept, since it may still hold the printers of other stores. */
export async function savePrintConfig(scope: unknown, config: unknown): Promise<PrintConfig> {
  const entry = { scope: normalizeScope(scope), config: normalizeConfig(config) }
  return writeInTurn(async () => {
    const path = configPath()
    const scopes = await readScopes()
    if (!scopes) await copyFile(path, `${path}.corrupt-${Date.now()}`)
    const store = { version: 1, scopes: { ...scopes, [scopeKey(entry.scope)]: entry } }
    await writeFileAtomically(path, JSON.stringify(store, null, 2))
    return entry.config
  })
}

/** The settings of all stores by their key, or null if the file's content is damaged. */
async function readScopes(): Promise<Record<string, unknown> | null> {
  const reading = readWhenFree(configPath()).catch(unlessMissing)
  const content = await reading.catch(error => {
    throw new Error(damagedMessage, { cause: error })
  })
  if (!content) return {}
  try {
    const store: unknown = JSON.parse(content.toString())
    return isObject(store) && store.version === 1 && isObject(store.scopes) ? store.scopes : null
  } catch {
    return null
  }
}
