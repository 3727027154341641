import { computed, reactive, ref, watch } from 'vue'
import { usePermissionStore } from '../../core/usePermissionStore'
import { deskTabs } from './tabs'

/** The desk's tabs, as far as the user may see them, and the one that is shown. */
export function useDeskTabs() {
  const permissions = usePermissionStore()
  const may = (...keys: string[]) => permissions.hasAllPermissions(keys)
  const offered = computed(() => deskTabs.filter(({ isOffered }) => isOffered(may)))
  const shown = ref('orders')
  const offers = (key: string) => offered.value.some(tab => tab.key === key)
  const show = (key: string) => void (shown.value = offers(key) ? key : 'orders')

  // Permissions can be withdrawn while the screen is open. Signing out takes all of them, too, but opens no other tab: its
  // list would be refused, and the login said to have expired.
  watch(offered, () => permissions.loaded && show(shown.value))

  return reactive({
    offered,
    shown,
    offers,
    show,
    /** The code of a garment that the tab "送厂代洗" is to search for when it opens; empty otherwise. */
    sendFocusCode: ref(''),
  })
}
