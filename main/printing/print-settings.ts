import { createHash } from 'node:crypto'
import { defaultPrintConfig } from '../../bridge/default-print-config'
import type { PrintConfig, PrinterRoleConfig, PrintScope } from '../../bridge/desktop-api'
import { isObject } from '../is-object'
import { serverAddress } from '../../bridge/server-address'

export function normalizeScope(scope: unknown): PrintScope {
  if (!isObject(scope)) throw new Error('打印配置范围无效')
  const siteId = toNumber(scope.siteId)
  const storeId = toNumber(scope.storeId)
  if (![siteId, storeId].every(id => Number.isSafeInteger(id) && id > 0)) throw new Error('打印配置门店无效')
  const server = serverAddress(scope.server)
  if (server === null) throw new Error('打印配置服务器无效')
  return { server, siteId, storeId }
}

/** The key of a store in the settings file. Existing files depend on it. */
export const scopeKey = ({ server, siteId, storeId }: PrintScope) =>
  createHash('sha256').update(`${server}|${siteId}|${storeId}`).digest('hex')

export function normalizeConfig(config: unknown): PrintConfig {
  if (!isObject(config)) throw new Error('打印配置无效')
  const defaults = defaultPrintConfig()
  return {
    version: 1,
    receipt: normalizeRole(config.receipt, defaults.receipt),
    washLabel: normalizeRole(config.washLabel, defaults.washLabel),
    garmentTag: normalizeRole(config.garmentTag, defaults.garmentTag),
  }
}

function normalizeRole(role: unknown, defaults: PrinterRoleConfig): PrinterRoleConfig {
  if (!isObject(role)) return defaults
  const deviceName = typeof role.deviceName === 'string' ? role.deviceName.trim() : ''
  if (deviceName.length > 200) throw new Error('打印机名称过长')
  const copies = toNumber(role.copies)
  if (!Number.isInteger(copies) || copies < 1 || copies > 10) throw new Error('打印份数必须为 1 到 10')
  const paperWidthMm = toNumber(role.paperWidthMm)
  const paperHeightMm = toNumber(role.paperHeightMm)
  const fits = paperWidthMm >= 20 && paperWidthMm <= 320 && paperHeightMm >= 20 && paperHeightMm <= 1000
  if (!fits) throw new Error('打印纸张尺寸无效')
  return {
    deviceName,
    enabled: role.enabled === true,
    autoPrint: role.autoPrint !== false,
    copies,
    paperWidthMm,
    paperHeightMm,
    showPrice: role.showPrice !== false,
    showMobile: role.showMobile !== false,
  }
}

/** Reads a number or its text. Anything else, also an empty text, is not a number. */
function toNumber(value: unknown): number {
  if (typeof value === 'string' && value.trim()) return Number(value)
  return typeof value === 'number' ? value : NaN
}
