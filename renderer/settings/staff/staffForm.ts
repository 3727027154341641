import type { StaffDetail, StaffOptions, StaffSaveRequest, StaffUser } from '../../api/staff'

/** The fields of an account, without its password. */
export type StaffFields = Omit<StaffSaveRequest, 'password' | 'confirm_password'>

const numbers = (ids?: (number | string)[] | null) => (ids ?? []).map(Number)
const defaultAmong = (ids: number[], id: number) => (ids.includes(id) ? id : (ids[0] ?? 0))

export function fieldsOf(detail: StaffDetail, row?: StaffUser): StaffFields {
  const person = detail.userinfo ?? detail
  const [store_ids, factory_ids] = [numbers(detail.store_ids), numbers(detail.factory_ids)]
  return {
    username: String(person.username ?? row?.username ?? ''),
    real_name: String(person.real_name ?? row?.real_name ?? ''),
    mobile: String(person.mobile ?? ''),
    head_img: String(person.head_img ?? row?.head_img ?? ''),
    status: Number(detail.status ?? row?.status),
    role_ids: numbers(detail.role_ids ?? row?.role_ids),
    store_ids,
    factory_ids,
    default_store_id: defaultAmong(store_ids, Number(detail.default_store_id ?? 0)),
    default_factory_id: defaultAmong(factory_ids, Number(detail.default_factory_id ?? 0)),
  }
}

/** The default store and factory, which must be among the chosen ones. */
export const defaultWorkplaces = (fields: StaffFields) => ({
  default_store_id: defaultAmong(fields.store_ids, fields.default_store_id),
  default_factory_id: defaultAmong(fields.factory_ids, fields.default_factory_id),
})

/** Whether the chosen roles need stores or factories. A role that isn't offered may need either. */
export function needsOf(roleIds: readonly number[], { roles }: Pick<StaffOptions, 'roles'>) {
  const chosen = roles.filter(({ role_id }) => roleIds.includes(Number(role_id)))
  return {
    stores: chosen.some(({ scope_config }) => scope_config.store === 'ASSIGNED_STORES'),
    factories: chosen.some(({ scope_config }) => scope_config.factory === 'ASSIGNED_FACTORY'),
    areUnknown: roleIds.some(id => !roles.some(({ role_id }) => Number(role_id) === id)),
  }
}

/**
 * The request for a save. Stores and factories are sent if a role needs them or it isn't known, and are removed
 * otherwise.
 */
export function requestOf(fields: StaffFields, options: StaffOptions): StaffFields {
  const needs = needsOf(fields.role_ids, options)
  const stores = needs.stores || needs.areUnknown
  const factories = needs.factories || needs.areUnknown
  return {
    ...fields,
    store_ids: stores ? fields.store_ids : [],
    default_store_id: stores ? fields.default_store_id : 0,
    factory_ids: factories ? fields.factory_ids : [],
    default_factory_id: factories ? fields.default_factory_id : 0,
  }
}

interface Passwords {
  password: string
  confirm_password: string
}

/** The first thing that must be corrected before saving, with its field. */
export function complaintOf(
  fields: StaffFields,
  { password, confirm_password }: Passwords,
  isNew: boolean,
  options: StaffOptions,
): { field: string; text: string } | undefined {
  const needs = needsOf(fields.role_ids, options)
  const rules: [boolean, string, string][] = [
    [!fields.real_name, 'real_name', '请输入员工姓名'],
    [!/^1\d{10}$/.test(fields.mobile), 'mobile', '请输入正确的手机号'],
    [!fields.username, 'username', '请输入登录账号'],
    [!fields.role_ids.length, 'role_ids', '请至少选择一个员工角色'],
    [isNew && password.length < 6, 'password', '初始密码至少 6 位'],
    [!isNew && password.length > 0 && password.length < 6, 'password', '新密码至少 6 位'],
    [password !== confirm_password, 'confirm_password', '两次输入的密码不一致'],
    [needs.stores && !fields.store_ids.length, 'store_ids', '请至少授权一个门店'],
    [needs.stores && !fields.default_store_id, 'default_store_id', '请选择默认门店'],
    [needs.factories && !fields.factory_ids.length, 'factory_ids', '请至少授权一个工厂'],
    [needs.factories && !fields.default_factory_id, 'default_factory_id', '请选择默认工厂'],
  ]
  const [, field, text] = rules.find(([isBroken]) => isBroken) ?? []
  return field && text ? { field, text } : undefined
}
