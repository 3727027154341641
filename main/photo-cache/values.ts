import { serverAddress } from '../../bridge/server-address'

// Checks of single values that come from the page or from the task file. Each returns the value or fails.

export const isOneOf = <T>(values: readonly T[], value: unknown): value is T => values.some(known => known === value)

export function positiveInteger(value: unknown, label: string): number {
  const number = Number(value)
  if (!Number.isSafeInteger(number) || number <= 0) throw new Error(`${label}无效`)
  return number
}

export function normalizeServerOrigin(value: unknown): string {
  const address = serverAddress(String(value ?? '').trim())
  if (!address) throw new Error('服务器地址无效')
  return address
}

export function time(value: unknown): string {
  if (typeof value !== 'string' || Number.isNaN(Date.parse(value))) throw new Error('照片任务时间无效')
  return value
}

export const timeOrNull = (value: unknown) => (value == null || value === '' ? null : time(value))

export function textOrNull(value: unknown, maxLength: number): string | null {
  if (value == null || value === '') return null
  if (typeof value !== 'string' || value.length > maxLength) throw new Error('照片任务文本无效')
  return value
}

export const serverIdOrNull = (value: unknown) => (value == null ? null : positiveInteger(value, '照片任务服务端记录'))
