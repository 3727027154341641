import type { FixedRole, StaffDetail, StaffOptions, StaffSaveRequest, StaffUser } from '../../../renderer/api/staff'
import type { PageResult } from '../../../renderer/core/client'
import { type Call, pageOf, Refusal, type Routes } from '../frame'
import { factorySite } from '../partnerships/partnerships'
import type { State } from '../state'
import { defaultStoreOf } from '../stores/stores'
import { type Account, accountOf, endLogins } from './accounts'
import { permissionGroups, roles, rolesOf } from './roles'

export function staffRoutes({ admin }: Routes, state: State) {
  const ofSite = ({ site_id }: Account) => state.accounts.filter(account => account.site_id === site_id)
  const rolesFor = ({ site_id }: Account) =>
    roles.filter(({ isForFactories }) => isForFactories === (site_id === factorySite))
  /** The roles that a user may give to others: only lower ones than their own, and never the owner's. */
  const assignable = (account: Account) =>
    rolesFor(account).filter(({ role_id }) =>
      account.is_admin ? role_id !== account.role_ids[0] : role_id > Math.min(...account.role_ids),
    )
  const manages = (account: Account, other: Account) =>
    other !== account &&
    !other.is_admin &&
    other.role_ids.every(id => assignable(account).some(({ role_id }) => role_id === id)) &&
    (account.is_admin === 1 || other.store_ids.some(id => account.stores[id]))
  const colleague = (account: Account, uid: number) => {
    const other = ofSite(account).find(other => other.uid === uid)
    if (!other || !manages(account, other)) throw new Refusal('没有管理该账号的权限', 403)
    return other
  }

  admin.get('laundry/rbac/user', 'laundry_rbac_user_list', ({ account, query }): PageResult<StaffUser> => {
    const [store, role] = [Number(query.store_id), Number(query.role_id)]
    const found = ofSite(account)
      .filter(other => account.is_admin === 1 || other === account || other.store_ids.some(id => account.stores[id]))
      .filter(({ real_name, username, contact_mobile }) =>
        `${real_name} ${username} ${contact_mobile}`.includes(query.keyword ?? ''),
      )
      .filter(other => !store || Boolean(other.stores[store]))
      .filter(other => !role || other.role_ids.includes(role))
      .filter(({ status }) => !query.status || status === Number(query.status))
    return pageOf(
      found.map(other => ({
        uid: other.uid,
        username: other.username,
        real_name: other.real_name,
        mobile: other.contact_mobile,
        head_img: other.head_img,
        status: other.status,
        roles: rolesOf(other.role_ids).map(({ role_name, role_key }) => ({ role_name, role_key })),
        stores: other.is_admin ? [] : state.stores.filter(({ id }) => other.store_ids.includes(id)),
        role_ids: other.role_ids,
        is_admin: other.is_admin === 1,
        is_current_user: other === account,
        can_manage: manages(account, other),
        last_time: other.last_time,
      })),
      query,
    )
  })
  admin.get('laundry/rbac/user/options', 'laundry_rbac_user_options', ({ account }): StaffOptions => ({
    roles: assignable(account),
    stores: state.stores
      .filter(({ id, status }) => account.stores[id] && status === 1)
      .map(({ id, store_name, store_short_name }) => ({
        id,
        store_name,
        store_short_name,
        is_default: id === defaultStoreOf(state, account.site_id)?.id ? 1 : 0,
      })),
    factories: state.factories.filter(({ id }) => account.factories.includes(id)),
  }))
  admin.get('laundry/rbac/user/:id', 'laundry_rbac_user_info', ({ account, id }): StaffDetail => {
    const other = colleague(account, id)
    const { username, real_name, contact_mobile, head_img, status, role_ids } = other
    return {
      userinfo: { username, real_name, mobile: contact_mobile, head_img },
      status,
      role_ids,
      store_ids: other.store_ids,
      default_store_id: other.default_store_id,
      factory_ids: other.factory_ids,
      default_factory_id: other.default_factory_id,
    }
  })
  admin.post('laundry/rbac/user', 'laundry_rbac_user_add', ({ account, body }: Call<StaffSaveRequest>) => {
    if (state.accounts.some(({ username }) => username === body.username)) throw new Refusal('登录账号已存在')
    if (body.password.length < 6) throw new Refusal('初始密码至少 6 位')
    const uid = Math.max(...state.accounts.map(other => other.uid)) + 1
    const fresh = accountOf(state, { uid, site_id: account.site_id, username: body.username })
    write(account, fresh, body)
    state.accounts.push(fresh)
    return { uid }
  })
  admin.put('laundry/rbac/user/:id', 'laundry_rbac_user_edit', ({ account, id, body }: Call<StaffSaveRequest>) => {
    const other = colleague(account, id)
    write(account, other, body)
    if (body.password || other.status !== 1) endLogins(state, other)
  })

  /** Writes an account. Roles and workplaces that it has already may stay, but new ones must be the user's to give. */
  function write(account: Account, other: Account, body: StaffSaveRequest): void {
    const may = (offered: number[], had: number[], wanted: number[]) =>
      wanted.every(id => offered.includes(id) || had.includes(id))
    const offered = assignable(account).map(({ role_id }) => role_id)
    if (!body.real_name.trim() || !body.role_ids.length) throw new Refusal('请填写完整员工资料')
    if (body.password !== body.confirm_password) throw new Refusal('两次输入的密码不一致')
    if (!may(offered, other.role_ids, body.role_ids)) throw new Refusal('不能分配该角色', 403)
    if (!may(Object.keys(account.stores).map(Number), other.store_ids, body.store_ids)) {
      throw new Refusal('不能授权其他门店', 403)
    }
    if (!may(account.factories, other.factory_ids, body.factory_ids)) throw new Refusal('不能授权其他工厂', 403)
    const needsStore = rolesOf(body.role_ids).some(({ scope_config }) => scope_config.store === 'ASSIGNED_STORES')
    if (needsStore && !body.store_ids.includes(body.default_store_id)) throw new Refusal('请至少授权一个门店')
    other.real_name = body.real_name
    other.contact_mobile = body.mobile
    other.head_img = body.head_img
    other.status = body.status
    other.role_ids = body.role_ids
    other.store_ids = body.store_ids
    other.default_store_id = body.default_store_id
    other.factory_ids = body.factory_ids
    other.default_factory_id = body.default_factory_id
    if (body.password) other.password = body.password
  }

  admin.get('laundry/rbac/role', 'laundry_rbac_role_list', ({ account, query }): PageResult<FixedRole> => {
    const shown = rolesFor(account).map(({ menus, ...role }) => {
      const permission_groups = permissionGroups(menus)
      const permission_count = permission_groups.flatMap(({ permissions }) => permissions).length
      return { ...role, permission_count, permission_groups }
    })
    return pageOf(shown, query)
  })
}
