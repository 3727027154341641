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
  // Each store can be edited in the section for all of them, so the one for a single store is left out.
  return canManageStores(visible) ? visible.filter(({ key }) => key !== 'store') : visible
}

export const canManageStores = (visible: SettingsSection[]) => visible.some(({ key }) => key === 'storeManage')

/** Which section and tab are shown for an address, given the sections that this user may see. */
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
    /** The requested section, if it exists but this user may not see it. */
    refused: exists && !found ? requested : '',
    /** The query that names the section shown; undefined if the address does so already. */
    rewritten: section && section.key !== requested ? { ...query, section: section.key, tab } : undefined,
  }
}
