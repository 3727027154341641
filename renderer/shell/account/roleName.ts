import type { AccessibleStore } from '../../api/stores'
import type { WorkspaceType } from '../../core/workspace'

const storeRoles: Partial<Record<string, string>> = { STORE_MANAGER: '店长', STORE_STAFF: '店员' }

/** The owner is known by `isAdmin`, everybody else by the role in the current store. */
export function roleName(
  workspaceType: WorkspaceType | null,
  isAdmin: number | undefined,
  store: Pick<AccessibleStore, 'role_code'> | null,
): string {
  const isOwner = Number(isAdmin) === 1
  if (workspaceType === 'FACTORY') return isOwner ? '工厂管理员' : '工厂员工'
  if (isOwner) return '店主'
  return store ? (storeRoles[store.role_code] ?? '角色未识别') : '未选择门店'
}
