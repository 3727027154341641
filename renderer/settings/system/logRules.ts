import type { OperationLogRecord } from '../../api/operationLogs'
import { matches } from '../../common/lists/matches'
import { stampWithSeconds } from '../../common/values/time'
import { maskMobile } from '../../../bridge/mask-mobile'

type Params = Record<string, unknown>
export type LogModule = 'notice' | 'member' | 'warehouse' | 'price' | 'staff' | 'order' | 'system'

export const moduleLabels: Record<LogModule, string> = {
  order: '订单',
  member: '会员',
  warehouse: '仓库',
  price: '价格',
  staff: '员工',
  notice: '通知',
  system: '系统',
}

/** The part of a request's address by which the back-end finds a module's records. */
export const moduleFragments: Record<LogModule, string> = {
  order: 'order',
  member: 'member',
  warehouse: 'stock',
  price: 'service',
  staff: 'site/user',
  notice: 'notice',
  system: 'store',
}

// Words that tell a record's module; the first match decides.
const signs: [LogModule, string[]][] = [
  ['notice', ['notice', 'sms']],
  ['member', ['member']],
  ['warehouse', ['stock', 'warehouse', 'inventory']],
  ['price', ['service', 'price']],
  ['staff', ['site/user', 'staff', 'permission', 'rbac']],
  ['order', ['order']],
]

export function moduleOf({ url, operation }: OperationLogRecord): LogModule {
  const text = `${url ?? ''} ${operation ?? ''}`.toLowerCase()
  return signs.find(([, words]) => words.some(word => text.includes(word)))?.[0] ?? 'system'
}

const methods: Record<string, string> = { POST: '新增', PUT: '修改', DELETE: '删除' }

export function actionOf({ operation, type }: OperationLogRecord): string {
  if (operation) return operation.slice(operation.indexOf('-') + 1)
  return methods[type] ?? (type || '操作')
}

const paramsOf = ({ params }: OperationLogRecord): Params =>
  typeof params === 'object' && params !== null ? (params as Params) : {}

export function targetOf(record: OperationLogRecord): string {
  const { url } = record
  const given = paramsOf(record)
  const names = ['order_no', 'customer_name', 'product_name', 'service_name', 'username', 'target']
  const name = names.map(key => given[key]).find(Boolean)
  return String(name ?? url?.split('?')[0]?.split('/').findLast(Boolean) ?? '—')
}

export function contentOf(record: OperationLogRecord): string {
  const { type, url } = record
  const given = paramsOf(record)
  const text = (key: string) => String(given[key] ?? '—')
  const change = (before: string, after: string, sign = '') => `${sign}${text(before)} → ${sign}${text(after)}`
  const operation = record.operation || `${type} ${url}`

  if ('amount_before' in given) return `修改订单金额：${change('amount_before', 'amount_after', '¥')}`
  // Other requests with an amount aren't recharges, but for example corrections or withdrawals.
  if ('amount' in given && /(^|\/)member\/\d+\/recharge(\?|$)/.test(url)) return `会员充值 ¥${text('amount')}`
  if ('quantity' in given) return `出库数量：${text('quantity')}`
  if ('price_before' in given) return `修改价格：${change('price_before', 'price_after', '¥')}`
  if (given.reason) return `${operation}，原因：${text('reason')}`
  if ('point_after' in given) return `调整积分：${change('point_before', 'point_after')}`
  if (given.role_after) return `调整角色：${change('role_before', 'role_after')}`
  if (given.content) return text('content')
  if (given.service_phone) return `修改联系电话：${mobileText(text('service_phone'))}`
  return operation
}

const mobileText = (number: string) => (/^\d{11}$/.test(number) ? maskMobile(number) : number)

export function formatTime(time: number | string): string {
  if (typeof time === 'string' && !/^\d+$/.test(time)) return time
  return stampWithSeconds(Number(time))
}

export function prettyParams(params: unknown): string {
  if (typeof params === 'string') return params || '—'
  return params == null ? '' : JSON.stringify(params, null, 2)
}

const secret = /password|token|secret|mobile_code/i
const hidden = '******'

/**
 * A record with its parameters parsed, and without passwords and other secrets, which logins and staff accounts contain.
 */
export function withoutSecrets<Row extends OperationLogRecord>(record: Row): Row {
  const { params, url } = record
  return {
    ...record,
    params: typeof params === 'string' ? maskedText(params) : masked(params),
    url: url?.replace(/([?&]([^=&]*)=)[^&]*/g, (pair, name: string, key: string) =>
      secret.test(decoded(key)) ? name + hidden : pair,
    ),
  }
}

/** A text that was cut off can't be parsed. If it may hold a secret, all of it is hidden. */
function maskedText(text: string): unknown {
  try {
    return masked(JSON.parse(text))
  } catch {
    return secret.test(text) ? hidden : text
  }
}

function masked(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(masked)
  if (typeof value !== 'object' || value === null) return value
  return Object.fromEntries(
    Object.entries(value).map(([key, inner]) => [key, secret.test(key) ? hidden : masked(inner)]),
  )
}

function decoded(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}

export interface PageFilters {
  module: LogModule | ''
  /** 0: all stores. */
  storeId: number
  keyword: string
}

/** Filters by store and keyword, which the back-end can't do, and by module, which it finds only roughly. */
export function matchesClientFilters(record: OperationLogRecord, { module, storeId, keyword }: PageFilters): boolean {
  if (module && moduleOf(record) !== module) return false
  if (storeId && Number(paramsOf(record).store_id ?? 0) !== storeId) return false
  const { operation, url, username } = record
  return matches(keyword, operation, url, username, JSON.stringify(paramsOf(record)))
}
