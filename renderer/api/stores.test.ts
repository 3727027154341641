import { expect, test } from 'vitest'
import { buildStoreUpdatePayload, type StoreRecord } from './stores'

const written = {
  store_code: 'YZ001',
  store_name: '人民广场旗舰店',
  store_short_name: '人民广场店',
  logo: 'upload/logo.png',
  cover_image: 'upload/cover.png',
  door_image: 'upload/door.png',
  description: '当日可取',
  contact_name: '周静怡',
  contact_mobile: '13800010003',
  service_phone: '021-6327 0201',
  province_id: 310000,
  city_id: 310100,
  district_id: 310101,
  address: '福州路 318 号',
  longitude: 121.47,
  latitude: 31.23,
  business_hours: [{ week_day: 1, enabled: 1, start_time: '08:00', end_time: '21:00' }],
  business_status: 0,
  service_radius: 3,
  is_public: 0,
  is_recommend: 1,
  allow_online_order: 1,
  allow_pickup_delivery: 1,
  wash_mode: 'FACTORY',
  default_factory_partner_id: 7,
  status: 0,
  sort: 0,
  images: [{ image_type: 'INSIDE', image_url: 'upload/inside.png', title: '店内', sort: 3, status: 0 }],
}
const store: StoreRecord = { id: 21, site_id: 102, ...written }

test('a write carries every field as it was loaded, but for the changes and what names the store', () => {
  const listed = { ...store, province_name: '上海市', is_default: 1 }
  expect(buildStoreUpdatePayload(listed)).toEqual(written)
  expect(buildStoreUpdatePayload(listed, { store_name: '外滩店', default_factory_partner_id: null })).toEqual({
    ...written,
    store_name: '外滩店',
    default_factory_partner_id: 0,
  })
})

test('what a record lacks is written as its default, except its name and code', () => {
  const bare = { store_name: undefined, images: [{ image_type: 'INSIDE', image_url: 'a.png' }] }
  const body = JSON.parse(JSON.stringify(buildStoreUpdatePayload(bare as Partial<StoreRecord>)))
  expect(body).toMatchObject({
    ...{ wash_mode: 'LOCAL', business_status: 1, status: 1, is_public: 0, longitude: null, business_hours: [] },
    images: [{ image_type: 'INSIDE', image_url: 'a.png', title: '', sort: 0, status: 1 }],
  })
  expect(Object.keys(body)).toHaveLength(26)
})
