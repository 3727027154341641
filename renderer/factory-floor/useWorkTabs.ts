import { computed } from 'vue'
import { useRouter } from 'vue-router'
import { useOpenRoute } from './useOpenRoute'

/** Production and orders look like two tabs of one screen, but each has a route of its own. */
export function useWorkTabs(here: 'factory-production' | 'factory-orders') {
  const router = useRouter()
  const { canOpen } = useOpenRoute()
  const tabs = computed(() =>
    [
      { key: 'factory-production' as const, label: '生产任务' },
      { key: 'factory-orders' as const, label: '加工单查询' },
    ].filter(({ key }) => key === here || canOpen(key)),
  )
  const tab = computed({
    get: () => here,
    set: name => name !== here && void router.push({ name }),
  })
  return { tabs, tab }
}
