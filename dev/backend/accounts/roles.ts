import type { MenuNode } from '../../../renderer/api/account'
import type { FixedRole } from '../../../renderer/api/staff'
import type { StoreRole } from '../../../renderer/api/stores'
import { inChinese } from '../vocabulary'
import { areaManager, factoryAdmin, factoryWorker, storeClerk, storeManager, storeOwner } from './menus'

/** Roles are defined by the platform, and are the same for every site of a kind. */
export interface Role extends Omit<FixedRole, 'permission_count' | 'permission_groups'> {
  isForFactories: boolean
  menus: MenuNode[]
  /** The holder's role in a store; factories have none. */
  inStores?: StoreRole
}

const own = { store: 'ASSIGNED_STORES' }

export const roles: Role[] = [
  {
    role_id: 1,
    role_key: 'site_admin',
    role_name: '老板',
    description: '经营全部门店，管理员工、价格与账户。',
    scope_config: { store: 'ALL', factory: 'ALL' },
    permission_mode: 'ALL',
    isForFactories: false,
    menus: storeOwner,
    inStores: 'OWNER',
  },
  {
    role_id: 2,
    role_key: 'area_manager',
    role_name: '区域经理',
    description: '管理几家门店和它们的员工。',
    scope_config: own,
    permission_mode: 'FIXED',
    isForFactories: false,
    menus: areaManager,
    inStores: 'STORE_MANAGER',
  },
  {
    role_id: 3,
    role_key: 'store_manager',
    role_name: '店长',
    description: '负责门店日常经营。',
    scope_config: own,
    permission_mode: 'FIXED',
    isForFactories: false,
    menus: storeManager,
    inStores: 'STORE_MANAGER',
  },
  {
    role_id: 4,
    role_key: 'store_staff',
    role_name: '店员',
    description: '收衣、取衣与收款。',
    scope_config: { ...own, task: 'SELF' },
    permission_mode: 'FIXED',
    isForFactories: false,
    menus: storeClerk,
    inStores: 'STORE_STAFF',
  },
  {
    role_id: 5,
    role_key: 'factory_admin',
    role_name: '工厂管理员',
    description: '管理全部厂区、合作门店与结算。',
    scope_config: { factory: 'ALL' },
    permission_mode: 'ALL',
    isForFactories: true,
    menus: factoryAdmin,
  },
  {
    role_id: 6,
    role_key: 'factory_worker',
    role_name: '工厂员工',
    description: '入厂、加工与出厂。',
    scope_config: { factory: 'ASSIGNED_FACTORY', task: 'SELF' },
    permission_mode: 'FIXED',
    isForFactories: true,
    menus: factoryWorker,
  },
]

export const rolesOf = (roleIds: readonly number[]) => roles.filter(({ role_id }) => roleIds.includes(role_id))

const groupNames: Record<string, string> = {
  laundry_pos_nav_order_create: '收衣',
  laundry_pos_nav_holds: '挂单',
  laundry_pos_nav_orders: '订单',
  laundry_pos_nav_member: '会员',
  laundry_member_money: '会员资金',
  laundry_shift: '交接班',
  laundry_pos_nav_materials: '资料',
  laundry_pos_nav_warehouse: '仓库',
  laundry_pos_nav_reports: '报表',
  laundry_conveyor: '输送线',
  laundry_pos_settings_store: '门店',
  laundry_pos_settings_print: '门店设置',
  laundry_pos_settings_staff: '员工',
  laundry_pos_settings_wash: '洗护价格',
  laundry_factory_send: '工厂代洗',
  laundry_factory_floor: '工厂加工',
}

/** Builds a permission's name from its key: "laundry_member_card_list" becomes 会员卡项列表. */
const nameOf = (key: string) => key.split('_').map(inChinese).join('')

/** Permissions grouped as the role dialog shows them. */
export const permissionGroups = (menus: readonly MenuNode[]) =>
  menus
    .filter(({ auth }) => auth?.length)
    .map(({ menu_key, auth = [] }) => ({
      group_key: menu_key,
      group_name: groupNames[menu_key] ?? '其他',
      permissions: auth.map(key => ({ menu_key: key, menu_name: nameOf(key) })),
    }))
