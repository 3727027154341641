import type { SiteKind } from '../../renderer/api/stores'
import { domains } from './domains'

/** A customer of the platform; all other records belong to one. */
export interface Site {
  site_id: number
  site_name: string
  site_title: string
  package_type: SiteKind
}

/** All that the back-end knows; each domain adds its records. Tests read and change it while the program runs. */
export interface State {
  sites: Site[]
}

export function seedState(): State {
  const state = {
    sites: [
      { site_id: 101, site_name: '晨露洗衣坊', site_title: '晨露洗衣坊', package_type: 'SINGLE' },
      { site_id: 102, site_name: '云织干洗连锁', site_title: '云织干洗连锁', package_type: 'CHAIN' },
      { site_id: 103, site_name: '锦川洗涤工厂', site_title: '锦川洗涤工厂', package_type: 'FACTORY' },
    ],
    deeds: new Map(),
    numbersOfDay: new Map(),
  } as State
  for (const { seed } of domains) seed?.(state)
  return state
}
