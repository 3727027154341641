// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { addStore, getStoreList, type StoreListRow } from '../../api/stores'
import { carryOut } from '../../common/deeds/carryOut'
import { reminderLines } from '../../common/reminders/remind'
import { ApiError } from '../../core/client'
import { type EditedStore, formOf, storeCreation } from './storeEditor'
import { useStoreEditor } from './useStoreEditor'

vi.mock('../../api/stores', async actual => ({
  ...(await actual<object>()),
  addStore: vi.fn(),
  getStoreList: vi.fn(),
}))

let stores: StoreListRow[] = []
const row = (id: number, fields: Partial<EditedStore>) => ({ ...formOf(fields), id }) as StoreListRow
beforeEach(() => {
  vi.mocked(getStoreList).mockImplementation(async ({ page, limit, keyword }) => {
    const found = stores.filter(({ store_name }) => store_name.includes(keyword))
    return { data: found.slice((page - 1) * limit, page * limit), total: found.length }
  })
})

const typed = formOf({ store_name: '云织', service_phone: '400-800', address: '中山路 1 号', city_id: 310100 })
const elsewhere = { ...typed, city_id: 320100 }

test('a store of the same name, phone and address in another city isn’t taken for the new one', async () => {
  stores = [row(1, elsewhere)]
  const create = storeCreation()
  vi.mocked(addStore).mockRejectedValueOnce(new ApiError('网络连接失败'))
  await expect(create(typed, ['08:00', '22:00'])).rejects.toThrow('网络连接失败')
  await create(typed, ['08:00', '22:00'])
  expect(addStore).toHaveBeenCalledTimes(2)
})

test('a store whose answer was lost is found among hundreds', async () => {
  vi.mocked(addStore).mockReset().mockRejectedValue(new ApiError('网络连接失败'))
  stores = Array.from({ length: 230 }, (_, at) => row(at + 1, { ...elsewhere, store_name: `云织${at}店` }))
  const create = storeCreation()
  await expect(create(typed, ['08:00', '22:00'])).rejects.toThrow('网络连接失败')
  stores.push(row(231, typed))
  await create(typed, ['08:00', '22:00'])
})

test('after a lost answer, a reminder says to check the list before creating the store again', async () => {
  stores = []
  vi.mocked(addStore).mockReset().mockRejectedValueOnce(new ApiError('网络连接失败'))
  const openDrawer = () => {
    const drawer = effectScope()
    const editor = drawer.run(() => useStoreEditor(null, (_, deed) => carryOut(deed)))!
    Object.assign(editor.form, typed)
    return { editor, close: () => drawer.stop() }
  }
  const { editor, close } = openDrawer()
  expect(await editor.save()).toBe(false)
  close()
  expect(reminderLines.value[0]?.text).toBe('保存门店“云织”：网络连接失败。请先核对门店列表，勿重复新增')
  expect(await openDrawer().editor.save()).toBe(true)
  expect(reminderLines.value).toEqual([])
})
