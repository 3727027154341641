import { defineStore } from 'pinia'
import { computed, ref, shallowRef } from 'vue'
import type { MenuNode } from '../api/account'
import { collectKeys } from './permissions'

/** What the user may see and do. A failed load counts as loaded, without keys, so that nobody asks again and again. */
export const usePermissionStore = defineStore('permission', () => {
  const menus = shallowRef<MenuNode[]>([])
  const loaded = ref(false)
  const loadError = ref('')

  const held = computed(() => {
    const found = new Set<string>()
    collectKeys(menus.value, found)
    return found
  })
  const keys = computed(() => [...held.value])

  function set(tree: MenuNode[], isLoaded: boolean, error = ''): void {
    menus.value = tree
    loaded.value = isLoaded
    loadError.value = error
  }

  return {
    menus,
    keys,
    loaded,
    loadError,
    setMenus: (tree: MenuNode[]) => set(Array.isArray(tree) ? tree : [], true),
    setLoadError: (message: string) => set([], true, message),
    clear: () => set([], false),
    hasPermission: (key: string) => held.value.has(key),
    hasAnyPermission: (list: string[]) => list.some(key => held.value.has(key)),
    hasAllPermissions: (list: string[]) => list.every(key => held.value.has(key)),
  }
})
