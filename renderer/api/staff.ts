import { get, getPage, post, put } from '../core/client'

export interface StaffUser {
  uid: number
  username: string
  real_name: string
  mobile: string
  head_img: string
  /** 1: enabled. */
  status: number
  roles?: { role_name: string; role_key: string }[]
  stores?: { store_name: string; store_short_name: string }[]
  role_ids?: number[]
  is_admin: boolean
  is_current_user: boolean
  /** The current user may edit this account. */
  can_manage: boolean
  /** In seconds or milliseconds, or written out; empty: never signed in. */
  last_time: number | string | null
}

type Person = Pick<StaffUser, 'username' | 'real_name' | 'mobile' | 'head_img'>

/** The person's fields stand in `userinfo` or, without it, beside the others. */
export interface StaffDetail extends Partial<Person> {
  userinfo?: Person
  status: number
  role_ids?: (number | string)[]
  store_ids?: (number | string)[]
  default_store_id?: number
  factory_ids?: (number | string)[]
  default_factory_id?: number
}

export interface RoleScopeConfig {
  store?: 'ASSIGNED_STORES' | 'ALL' | string
  factory?: 'ASSIGNED_FACTORY' | 'ALL' | string
  task?: 'SELF' | 'NONE' | string
}

/** What the user may give to an account. */
export interface StaffOptions {
  roles: { role_id: number | null; role_key: string; role_name: string; scope_config: RoleScopeConfig }[]
  stores: { id: number; store_name: string; store_short_name: string; is_default: number }[]
  factories: { id: number; factory_name: string }[]
}

export interface FixedRole {
  role_id: number
  role_key: string
  role_name: string
  description: string
  scope_config: RoleScopeConfig
  /** "ALL": every permission of the site, whatever is added to it. */
  permission_mode: string
  permission_count: number
  permission_groups?: PermissionGroup[]
}

export interface PermissionGroup {
  group_key: string
  group_name: string
  permissions: { menu_key: string; menu_name: string }[]
}

export interface StaffSaveRequest extends Person {
  password: string
  confirm_password: string
  status: number
  role_ids: number[]
  store_ids: number[]
  factory_ids: number[]
  default_store_id: number
  default_factory_id: number
}

export interface StaffFilters {
  page: number
  limit: number
  keyword: string
  /** 0: all. */
  store_id: number
  role_id: number
  status: number | ''
}

export const getStaffPage = (filters: StaffFilters) => getPage<StaffUser>('laundry/rbac/user', filters)
export async function getStaffOptions(): Promise<StaffOptions> {
  const options = await get<Partial<StaffOptions> | null>('laundry/rbac/user/options')
  return {
    roles: (options?.roles ?? []).map(withScope),
    stores: options?.stores ?? [],
    factories: options?.factories ?? [],
  }
}
export const getStaffDetail = (uid: number) => get<StaffDetail>(`laundry/rbac/user/${uid}`)
export const addStaff = async (payload: StaffSaveRequest) =>
  Number((await post<{ uid: number } | null>('laundry/rbac/user', payload))?.uid ?? 0)
export const editStaff = (uid: number, payload: StaffSaveRequest) => put(`laundry/rbac/user/${uid}`, payload)
export const getRolePage = (roleName = '') =>
  getPage<FixedRole>('laundry/rbac/role', { page: 1, limit: 50, role_name: roleName }, withScope)

const withScope = <Role extends { scope_config: RoleScopeConfig }>(role: Role): Role => ({
  ...role,
  scope_config: role.scope_config ?? {},
})
