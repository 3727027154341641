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

/** A store as it is kept. Every write sends the whole record back, whichever fields its screen edits. */
export interface StoreRecord {
  id: number
  site_id: number
  store_code: string
  store_name: string
  store_short_name: string
  logo: string
  cover_image: string
  door_image: string
  description: string
  contact_name: string
  contact_mobile: string
  service_phone: string
  /** Regions, 0 for none. */
  province_id: number
  city_id: number
  district_id: number
  address: string
  longitude: number | null
  latitude: number | null
  business_hours: BusinessHoursEntry[]
  /** 1 trading, 2 suspended, 0 resting. */
  business_status: number
  service_radius: number | null
  is_public: number
  is_recommend: number
  allow_online_order: number
  allow_pickup_delivery: number
  wash_mode: string
  default_factory_partner_id: number
  /** 1 enabled, 0 disabled. */
  status: number
  sort: number
  images: StoreImage[]
}

/** One weekday, 1 to 7. Times read "HH:mm". */
export interface BusinessHoursEntry {
  week_day: number
  /** 0: a day of rest. */
  enabled: number
  start_time: string
  end_time: string
}

export interface StoreImage {
  image_type: string
  image_url: string
  title: string
  sort: number
  status: number
}

/** A province, city or district. */
export interface AreaOption {
  id: number
  name: string
  /** 1: usable. */
  status: number
}
