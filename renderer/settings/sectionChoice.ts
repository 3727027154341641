import type { LocationQuery } from 'vue-router'
import { canAccessPosRoute, type HeldPermissions } from '../core/permissions'
import type { WorkspaceType } from '../core/workspace'
import { sectionRows, type SettingsSection, type SystemTab } from './sections'

interface User {
  workspace: WorkspaceType
  held: HeldPermissions
  ownsChain: boolean
}

export function visibleSections({ workspace, held, ownsChain }: User): SettingsSection[] {
  const visible = sectionRows.flatMap(({ STORE, FACTORY, ...row }) => {
    const offer = workspace === 'FACTORY' ? FACTORY : STORE
    const isOpen = offer && canAccessPosRoute(offer, held) && (ownsChain || row.key !== 'storeManage')
    return isOpen ? [{ ...row, ...offer }] : []
  })
  return canManageStores(visible) ? visible.filter(({ key }) => key !== 'store') : visible
}

/** Who manages all stores edits each of them there, not in a section of its own. */
export const canManageStores = (visible: SettingsSection[]) => visible.some(({ key }) => key === 'storeManage')

/** What the address asks for, and what of it this user gets. */
export function chooseSection(query: LocationQuery, visible: SettingsSection[]) {
  const requested = typeof query.section === 'string' ? query.section : ''
  const isLog = requested === 'log'
  const key = isLog ? 'system' : requested === 'store' && canManageStores(visible) ? 'storeManage' : requested
  const tab = isLog ? 'log' : query.tab

  const found = visible.find(section => section.key === key)
  const section = found ?? visible[0]
  const systemTab: SystemTab = section?.key === 'system' && (tab === 'update' || tab === 'log') ? tab : 'base'
  const exists = sectionRows.some(row => row.key === key)
  return {
    section,
    systemTab,
    /** The section asked for, where others may see it but not this user. */
    refused: exists && !found ? requested : '',
    /** The address that names what is shown; none where it does already. */
    rewritten: section && section.key !== requested ? { ...query, section: section.key, tab } : undefined,
  }
}
