import { get } from '../core/client'

/** One store, a chain of stores, or a washing plant. */
export type SiteKind = 'SINGLE' | 'CHAIN' | 'FACTORY'

export type StoreRole = 'OWNER' | 'STORE_MANAGER' | 'STORE_STAFF'

/** A store that the signed-in user may work in. */
export interface AccessibleStore {
  id: number
  store_name: string
  /** Shown before the full name. */
  store_short_name: string
  /** 1: enabled. */
  status: number
  is_default: number
  role_code: StoreRole
}

export const getSiteCapabilityVersion = () => get<{ package_type: SiteKind }>('laundry/site_capability')
export const getAccessibleStores = () => get<AccessibleStore[]>('laundry/store/access')
