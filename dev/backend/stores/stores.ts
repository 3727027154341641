import type { AccessibleStore, StoreListRow, StoreRecord, StoreUpdate } from '../../../renderer/api/stores'
import type { Account } from '../accounts/accounts'
import { anyone, type Call, pageOf, Refusal, type Routes } from '../frame'
import { activePartnership } from '../partnerships/partnerships'
import type { State } from '../state'
import { regionName } from './regions'

declare module '../state' {
  interface State {
    stores: StoreRecord[]
  }
}

const blank: Omit<StoreRecord, 'id' | 'site_id' | 'store_code'> = {
  store_name: '',
  store_short_name: '',
  logo: '',
  cover_image: '',
  door_image: '',
  description: '',
  contact_name: '',
  contact_mobile: '',
  service_phone: '',
  province_id: 0,
  city_id: 0,
  district_id: 0,
  address: '',
  longitude: null,
  latitude: null,
  business_hours: [],
  business_status: 1,
  service_radius: null,
  is_public: 0,
  is_recommend: 0,
  allow_online_order: 0,
  allow_pickup_delivery: 0,
  wash_mode: 'LOCAL',
  default_factory_partner_id: 0,
  status: 1,
  sort: 0,
  images: [],
}

const week = (start_time: string, end_time: string, restDays: number[] = []) =>
  [1, 2, 3, 4, 5, 6, 7].map(week_day => ({
    week_day,
    enabled: restDays.includes(week_day) ? 0 : 1,
    start_time,
    end_time,
  }))

export function seedStores(state: State): void {
  state.stores = stores()
}

const stores = (): StoreRecord[] => [
  {
    ...blank,
    id: 11,
    site_id: 101,
    store_code: 'CL001',
    store_name: '晨露洗衣坊（梧桐路店）',
    store_short_name: '晨露洗衣坊',
    description: '社区里的老牌洗衣店，衣物、鞋靴、家纺均可送洗。',
    contact_name: '沈晓岚',
    contact_mobile: '13800010001',
    service_phone: '021-6433 0101',
    province_id: 310000,
    city_id: 310100,
    district_id: 310104,
    address: '梧桐路 88 号',
    business_hours: week('08:30', '20:30'),
    is_public: 1,
  },
  {
    ...blank,
    id: 21,
    site_id: 102,
    store_code: 'YZ001',
    store_name: '云织干洗人民广场旗舰店',
    store_short_name: '人民广场店',
    description: '高端面料与礼服养护，当日可取。',
    contact_name: '周静怡',
    contact_mobile: '13800010003',
    service_phone: '021-6327 0201',
    province_id: 310000,
    city_id: 310100,
    district_id: 310101,
    address: '福州路 318 号一层',
    // Shorter hours on Sundays, so that not all days are alike.
    business_hours: week('08:00', '21:00').map(day => (day.week_day === 7 ? { ...day, end_time: '18:00' } : day)),
    is_public: 1,
    allow_online_order: 1,
  },
  {
    ...blank,
    id: 22,
    site_id: 102,
    store_code: 'YZ002',
    store_name: '云织干洗滨江天地店',
    store_short_name: '滨江店',
    contact_name: '许诺',
    contact_mobile: '13800010022',
    service_phone: '021-5879 0202',
    province_id: 310000,
    city_id: 310100,
    district_id: 310115,
    address: '滨江大道 1200 号 B1 层 12 铺',
    business_hours: week('10:00', '22:00', [1]),
    is_public: 1,
  },
  {
    ...blank,
    id: 23,
    site_id: 102,
    store_code: 'YZ003',
    store_name: '云织干洗大学城店',
    store_short_name: '大学城店',
    service_phone: '021-5566 0203',
    province_id: 310000,
    city_id: 310100,
    district_id: 310110,
    address: '大学路 77 号',
  },
  {
    ...blank,
    id: 24,
    site_id: 102,
    store_code: 'YZ004',
    store_name: '云织干洗老城厢店',
    store_short_name: '老城厢店',
    service_phone: '021-6328 0204',
    business_status: 0,
    status: 0,
  },
]

/** The chain's first one; a user's own default is kept with the account. */
export const defaultStoreOf = (state: State, site: number) => state.stores.find(({ site_id }) => site_id === site)

export function storeRoutes({ admin }: Routes, state: State) {
  // Everybody may ask for their own workplaces, since no workspace opens without them.
  admin.get('laundry/store/access', anyone, ({ account }): AccessibleStore[] =>
    state.stores
      .filter(({ id }) => account.stores[id])
      .map(({ id, store_name, store_short_name, status }) => ({
        id,
        store_name,
        store_short_name,
        status,
        is_default: id === account.default_store_id ? 1 : 0,
        role_code: account.stores[id] ?? 'STORE_STAFF',
      })),
  )
  admin.get('laundry/store', 'laundry_store_list', ({ account, query }) => {
    const ofSite = state.stores.filter(({ site_id }) => site_id === account.site_id)
    const is = (value: number, wanted = '') => wanted === '' || value === Number(wanted)
    const found = ofSite
      .filter(store => is(store.status, query.status) && is(store.is_public, query.is_public))
      .filter(store => is(store.business_status, query.business_status))
      .filter(({ store_name, store_code, service_phone }) =>
        `${store_name} ${store_code} ${service_phone}`.includes(query.keyword ?? ''),
      )
      .map((store): StoreListRow => ({
        ...store,
        province_name: regionName(store.province_id),
        city_name: regionName(store.city_id),
        district_name: regionName(store.district_id),
        business_status_name: ['休息', '营业中', '暂停营业'][store.business_status] ?? '',
        is_default: store === defaultStoreOf(state, account.site_id) ? 1 : 0,
      }))
    return pageOf(found, query)
  })
  admin.post('laundry/store', 'laundry_store_add', ({ account, body }: Call<StoreUpdate>) => {
    if (!body.store_name?.trim()) throw new Refusal('请输入门店名称')
    const codes = state.stores.filter(({ site_id }) => site_id === account.site_id)
    const id = Math.max(...state.stores.map(store => store.id)) + 1
    const store_code = body.store_code || `YZ${String(codes.length + 1).padStart(3, '0')}`
    const known = Object.fromEntries(Object.entries(body).filter(([, value]) => value !== undefined))
    state.stores.push({ ...blank, ...known, store_code, id, site_id: account.site_id })
    return { id }
  })
  admin.get('laundry/store/:id', 'laundry_store_info', ({ account, id }) => storeOf(state, account, id))
  admin.put('laundry/store/:id', 'laundry_store_edit', ({ account, id, body }: Call<Partial<StoreRecord>>) => {
    const { site_id, store_code, default_factory_partner_id } = storeOf(state, account, id)
    if (!body.store_name?.trim()) throw new Refusal('请输入门店名称')
    // Most screens send the partner back as they have read it, so only a change is checked.
    const partner = body.default_factory_partner_id ?? 0
    if (partner && partner !== default_factory_partner_id && !activePartnership(state, id, partner)) {
      throw new Refusal('只能选择当前合作中的工厂')
    }
    // Fields that the request leaves out are reset, since the whole record is written.
    state.stores = state.stores.map(store => (store.id === id ? { store_code, ...blank, ...body, id, site_id } : store))
  })
}

/** The store, if the account works there. */
export function storeOf(state: State, account: Account, id: number): StoreRecord {
  const store = account.stores[id] && state.stores.find(store => store.id === id)
  if (!store) throw new Refusal('没有该门店的操作权限', 403)
  return store
}
