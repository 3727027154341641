import type { WorkspaceKind } from '../../bridge/desktop-api'
import type { SiteKind } from '../api/stores'

export type WorkspaceType = WorkspaceKind

/** Where the user works: a store or a factory of the signed-in site. */
export interface WorkspaceContext {
  siteId: number
  packageType: SiteKind
  workspaceType: WorkspaceType
  workspaceId: number
}

const isId = (value: number) => Number.isSafeInteger(value) && value > 0

export function createWorkspaceContext(siteId: number, packageType: SiteKind, workspaceId: number): WorkspaceContext {
  if (!isId(siteId) || !isId(workspaceId)) throw new Error('工作区参数无效')
  return { siteId, packageType, workspaceType: packageType === 'FACTORY' ? 'FACTORY' : 'STORE', workspaceId }
}

/** The default among the enabled options, else the first of them, else 0. A missing status counts as enabled. */
export function selectWorkspaceId(options: { id: number; status?: number; is_default?: number }[]): number {
  const open = options.filter(option => (option.status ?? 1) === 1 && option.id > 0)
  return (open.find(option => option.is_default === 1) ?? open[0])?.id ?? 0
}

export const workspaceHomeRouteName = (type: WorkspaceType | null) => (type === 'FACTORY' ? 'factory-home' : 'home')

/** A route that asks for no workspace is open in both. */
export const canAccessWorkspaceRoute = (current: WorkspaceType | null, required?: WorkspaceType) =>
  !required || current === required
