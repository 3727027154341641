// @vitest-environment happy-dom
import { createPinia, setActivePinia } from 'pinia'
import { expect, test, vi } from 'vitest'
import { nextTick, reactive } from 'vue'
import {
  type AccessibleStore,
  type AreaOption,
  getAccessibleStores,
  getAreaOptions,
  getStoreDetail,
  type StoreRecord,
  updateStoreDetail,
} from '../../api/stores'
import { uploadPicture } from '../../api/pictures'
import { useAuthStore } from '../../core/useAuthStore'
import { usePermissionStore } from '../../core/usePermissionStore'
import { useRegions } from './useRegions'
import { useStoreInfo } from './useStoreInfo'

const user = vi.hoisted(() => ({ agrees: false }))
vi.mock('../../common/deeds/confirmThen', () => ({ confirmed: async () => user.agrees }))
vi.mock('../../api/pictures', () => ({ uploadPicture: vi.fn() }))
vi.mock('../../api/stores', async actual => ({
  ...(await actual<object>()),
  getAccessibleStores: vi.fn(),
  getAreaOptions: vi.fn(async () => []),
  getStoreDetail: vi.fn(),
  updateStoreDetail: vi.fn(async () => {}),
}))

/** Makes a request wait until the test answers it. */
function answersLater<T>(request: (...args: never[]) => Promise<T>) {
  const answers: ((value: T) => void)[] = []
  vi.mocked(request).mockImplementation(() => new Promise<T>(resolve => answers.push(resolve)))
  return answers
}

const record = (id: number, fields: Partial<StoreRecord> = {}) =>
  ({
    id,
    store_name: `${id}号店`,
    service_phone: '021-5879 0202',
    address: '滨江大道 1200 号',
    province_id: 1,
    city_id: 2,
    district_id: 3,
    business_hours: [],
    ...fields,
  }) as unknown as StoreRecord

/** The page of a user with two stores; the first is shown. */
async function openPage() {
  setActivePinia(createPinia())
  useAuthStore().workspaceContext = { siteId: 1, packageType: 'CHAIN', workspaceType: 'STORE', workspaceId: 21 }
  const auth = ['laundry_store_access_list', 'laundry_store_info', 'laundry_store_edit']
  usePermissionStore().setMenus([{ menu_key: '', auth }])
  vi.mocked(getAccessibleStores).mockResolvedValue([{ id: 21 }, { id: 22 }] as AccessibleStore[])
  vi.mocked(getStoreDetail).mockImplementation(async id => record(id))
  const info = useStoreInfo()
  await vi.waitFor(() => expect(info.form.store_name).toBe('21号店'))
  return info
}

test('a store that was left before it had loaded never fills the form', async () => {
  const info = await openPage()
  const answers = answersLater(getStoreDetail)
  const left = info.selectStore(22)
  expect(info.canSave).toBe(false)
  const chosen = info.selectStore(21)
  answers[1]?.(record(21))
  await chosen
  answers[0]?.(record(22))
  await left
  expect(info.form.store_name).toBe('21号店')
})

test('a save writes its own store, whatever is chosen and changed meanwhile', async () => {
  const info = await openPage()
  info.form.store_name = '新店名'
  const answers = answersLater(getStoreDetail)
  const saving = info.save()
  await nextTick()
  const chosen = info.selectStore(22)
  answers[1]?.(record(22))
  await chosen
  info.form.address = '正在输入'
  answers[0]?.(record(21, { service_phone: '021-1111 1111' }))
  await saving
  const written = { store_name: '新店名', service_phone: '021-1111 1111', address: '滨江大道 1200 号' }
  expect(updateStoreDetail).toHaveBeenCalledExactlyOnceWith(21, expect.objectContaining(written))
  expect(info.form).toMatchObject({ store_name: '22号店', address: '正在输入' })
})

test('new hours replace different ones only when agreed, and are said to be dropped where no day is open', async () => {
  const info = await openPage()
  const week = (enabled: number) =>
    ['08:00', '10:00'].map((start_time, at) => ({ week_day: at + 1, enabled, start_time, end_time: '20:00' }))
  async function saveHours(enabled: number) {
    vi.mocked(updateStoreDetail).mockClear()
    vi.mocked(getStoreDetail).mockImplementation(async id => record(id, { business_hours: week(enabled) }))
    await info.selectStore(21)
    info.changeHours(['09:00', '18:00'])
    await info.save()
    return vi.mocked(updateStoreDetail).mock.lastCall?.[1].business_hours.map(day => day.start_time)
  }
  expect(await saveHours(1)).toBeUndefined()
  user.agrees = true
  expect(await saveHours(1)).toEqual(['09:00', '09:00'])
  expect(document.body.textContent).not.toContain('营业时间未更改')
  expect(await saveHours(0)).toEqual(['08:00', '10:00'])
  expect(document.body.textContent).toContain('当前全部为休息日，营业时间未更改')
})

test('late pictures and regions are dropped', async () => {
  const info = await openPage()
  const pictures = answersLater(uploadPicture)
  const upload = info.logo.choose(new File(['logo'], 'logo.png', { type: 'image/png' }))
  await info.selectStore(22)
  pictures[0]?.('upload/of-21.png')
  await upload
  expect(info.form.logo).toBe('')

  const place = reactive({ province_id: 0, city_id: 0, district_id: 0 })
  const regions = useRegions(() => place)
  const answers = answersLater(getAreaOptions)
  const choose = (province_id: number) => nextTick(() => (place.province_id = province_id)).then(nextTick)
  await choose(320000)
  await choose(330000)
  const area = (id: number, name: string): AreaOption[] => [{ id, name, status: 1 }]
  answers[2]?.(area(330000, '浙江省'))
  answers[3]?.(area(330100, '杭州市'))
  answers[0]?.(area(320000, '江苏省'))
  answers[1]?.(area(320100, '南京市'))
  await vi.waitFor(() => expect(regions.areas.cities.map(({ name }) => name)).toEqual(['杭州市']))
})
