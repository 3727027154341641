import type { FixedRole, RoleScopeConfig, StaffUser } from '../../api/staff'
import { stamp } from '../../common/values/time'

export const nameOf = ({ real_name, username, uid }: StaffUser) => real_name || username || `UID ${uid}`
export const rolesOf = ({ roles }: StaffUser) => roles?.map(({ role_name }) => role_name).join('、') || '未分配'
export const storesOf = ({ stores }: StaffUser) =>
  stores
    ?.map(({ store_short_name, store_name }) => store_short_name || store_name)
    .filter(Boolean)
    .join('、') || '全部 / 无门店范围'

/** The back-end sends seconds, which have ten digits, or milliseconds, which have more. */
export function formatTime(value: number | string | null): string {
  if (typeof value === 'string' && /\D/.test(value)) return value
  const time = Number(value)
  if (!time) return '尚未登录'
  const seconds = String(Math.trunc(time)).length > 10 ? time / 1000 : time
  return Number.isNaN(new Date(seconds * 1000).getTime()) ? String(value) : stamp(seconds)
}

/** Which data a role sees. */
export function scopeDescription({ store, factory, task }: RoleScopeConfig, isFactory = false): string {
  const stores = { ASSIGNED_STORES: '按授权门店访问', ALL: '全部门店' }[store ?? ''] ?? '无门店数据'
  const factories =
    { ASSIGNED_FACTORY: '按授权工厂访问', ALL: '全部工厂' }[factory ?? ''] ?? (isFactory ? '无工厂数据' : '')
  const tasks = { SELF: '，仅本人任务', NONE: '，无任务权限' }[task ?? ''] ?? ''
  return [isFactory ? '' : stores, factories].filter(Boolean).join('，') + tasks
}

export const permissionSummary = ({ permission_mode, permission_count }: FixedRole) =>
  permission_mode === 'ALL' ? '动态全部权限' : `${permission_count} 项生效权限`

const badgeColours = ['accent', 'violet', 'danger', 'good', 'attention']
export const badgeOf = ({ uid }: StaffUser) => badgeColours[Math.abs(uid) % badgeColours.length]

export function roleToneByKey(key = ''): string {
  if (key.includes('manager') || key.includes('admin')) return 'accent'
  if (key.includes('finance') || key.includes('quality')) return 'violet'
  return key.includes('warehouse') ? 'good' : 'cyan'
}
