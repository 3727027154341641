import { createPinia, setActivePinia } from 'pinia'
import { expect, test } from 'vitest'
import { usePermissionStore } from '../core/usePermissionStore'
import { visibleSections } from './sections'

const all = ['laundry_pos_settings_store', 'laundry_store_access_list', 'laundry_store_info', 'laundry_factory_info']

test.each([
  { who: "a store's clerk", workspace: 'STORE', held: all, labels: ['门店信息', '打印设置'] },
  // A chain's owner has no other place to edit a store.
  { who: 'an owner', workspace: 'STORE', held: [...all, 'laundry_store_list'], labels: ['门店信息', '打印设置'] },
  { who: 'one without the menu key', workspace: 'STORE', held: all.slice(1), labels: ['打印设置'] },
  { who: 'one with half of the keys', workspace: 'STORE', held: all.slice(0, 2), labels: ['打印设置'] },
  { who: 'a factory worker', workspace: 'FACTORY', held: all, labels: ['打印设置'] },
] as const)('$who sees $labels', ({ workspace, held, labels }) => {
  setActivePinia(createPinia())
  const permissions = usePermissionStore()
  permissions.setMenus([{ menu_key: '', auth: [...held] }])
  expect(visibleSections(workspace, permissions).map(({ label }) => label)).toEqual(labels)
})
