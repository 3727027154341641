import { get, getPage, post, put } from '../core/client'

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

/** A store's whole record. Every write sends all of it back, whichever fields its screen edits. */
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

/** A store in the site's list, with the names of what its numbers stand for. */
export interface StoreListRow extends StoreRecord {
  province_name: string
  city_name: string
  district_name: string
  business_status_name: string
  is_default: number
}

/** An empty filter leaves every store in. */
export interface StoreListQuery {
  page: number
  limit: number
  keyword: string
  status: number | ''
  business_status: number | ''
  is_public: number | ''
}

export const getStoreList = (query: StoreListQuery) => getPage<StoreListRow>('laundry/store', query)
export const addStore = async (store: StoreUpdate) => Number((await post<{ id: number }>('laundry/store', store)).id)
export const getStoreDetail = (storeId: number) => get<StoreRecord>(`laundry/store/${storeId}`)
export const updateStoreDetail = (storeId: number, store: StoreUpdate) => put(`laundry/store/${storeId}`, store)

export const getAreaOptions = async (parentId: number) =>
  (await get<AreaOption[]>(`sys/area/list_by_pid/${parentId}`)).filter(({ status }) => Number(status) === 1)

/**
 * The whole record as a write sends it: `store` as it was just loaded, with `changes` over it. What is missing goes as
 * its default, what the back-end only shows stays out.
 */
export function buildStoreUpdatePayload(
  store: Partial<StoreRecord>,
  changes: { [Field in keyof StoreRecord]?: StoreRecord[Field] | null } = {},
) {
  const merged = { ...store, ...changes }
  return {
    store_code: merged.store_code ?? undefined,
    store_name: merged.store_name ?? undefined,
    store_short_name: merged.store_short_name || '',
    logo: merged.logo || '',
    cover_image: merged.cover_image || '',
    door_image: merged.door_image || '',
    description: merged.description || '',
    contact_name: merged.contact_name || '',
    contact_mobile: merged.contact_mobile || '',
    service_phone: merged.service_phone || '',
    province_id: merged.province_id || 0,
    city_id: merged.city_id || 0,
    district_id: merged.district_id || 0,
    address: merged.address || '',
    longitude: merged.longitude ?? null,
    latitude: merged.latitude ?? null,
    business_hours: merged.business_hours || [],
    business_status: merged.business_status ?? 1,
    service_radius: merged.service_radius ?? null,
    is_public: merged.is_public ?? 0,
    is_recommend: merged.is_recommend ?? 0,
    allow_online_order: merged.allow_online_order ?? 0,
    allow_pickup_delivery: merged.allow_pickup_delivery ?? 0,
    wash_mode: merged.wash_mode || 'LOCAL',
    default_factory_partner_id: merged.default_factory_partner_id || 0,
    status: merged.status ?? 1,
    sort: merged.sort ?? 0,
    images: (merged.images || []).map(({ image_type, image_url, title, sort, status }) => ({
      image_type,
      image_url,
      title: title || '',
      sort: sort ?? 0,
      status: status ?? 1,
    })),
  }
}

export type StoreUpdate = ReturnType<typeof buildStoreUpdatePayload>
