import type { MenuNode } from '../api/account'
import type { WorkspaceType } from './workspace'

/** What a route asks of the user. */
export interface PosRouteMeta {
  /** Open without login. */
  public?: boolean
  workspaceType?: WorkspaceType
  /** The navigation key, which must be held. */
  posMenuPermission?: string
  /** Keys of which one must be held; with the mode "all", every one. */
  posPermissions?: string[]
  posPermissionMode?: 'all'
}

declare module 'vue-router' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface RouteMeta extends PosRouteMeta {}
}

/** What the checks below need of the permission store. */
export interface HeldPermissions {
  hasAnyPermission(keys: string[]): boolean
  hasAllPermissions(keys: string[]): boolean
}

export const POS_PERMISSION_GROUPS = {
  marketing: ['laundry_marketing_catalog', 'laundry_marketing_activity_list', 'laundry_promoter_overview'],
  reports: ['laundry_report_overview', 'laundry_report_orders', 'laundry_report_income', 'laundry_report_members'],
}

/** Adds every key of the tree: a node's own, those of its `auth` list, then its children's. */
export function collectKeys(nodes: MenuNode[], keys: Set<string>): void {
  for (const { menu_key, auth, children } of nodes) {
    for (const key of [menu_key, ...(Array.isArray(auth) ? auth : [])]) {
      if (key && typeof key === 'string') keys.add(key)
    }
    if (Array.isArray(children)) collectKeys(children, keys)
  }
}

/**
 * Checks the keys that a route or a setting requires; screens ask the permission store themselves. One of the keys is
 * enough, unless `all` is set. An empty list is always fulfilled.
 */
export const hasPosPermission = (held: HeldPermissions, keys: string[], all = false): boolean =>
  keys.length === 0 || (all ? held.hasAllPermissions(keys) : held.hasAnyPermission(keys))

export function canAccessPosRoute(meta: PosRouteMeta, held: HeldPermissions): boolean {
  if (meta.posMenuPermission && !held.hasAllPermissions([meta.posMenuPermission])) return false
  return hasPosPermission(held, meta.posPermissions?.filter(Boolean) ?? [], meta.posPermissionMode === 'all')
}
