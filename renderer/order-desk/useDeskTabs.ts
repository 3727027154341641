import { computed, ref, watch } from 'vue'
import { orderViews } from './tabs'

/** The desk's tabs, as far as the user may see them. */
export function useDeskTabs(may: (...keys: string[]) => boolean) {
  const tabs = computed(() => orderViews.filter(({ isOffered }) => isOffered(may)))
  const tab = ref('orders')
  const offers = (key: string) => tabs.value.some(one => one.key === key)
  const showTab = (key: string) => void (tab.value = offers(key) ? key : 'orders')

  // Permissions can be withdrawn while the screen is open.
  watch(tabs, () => showTab(tab.value))
  return { tabs, tab, offers, showTab }
}
