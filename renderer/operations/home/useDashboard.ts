import { reactive } from 'vue'
import { getDashboardReminders, getDashboardSummary } from '../../api/dashboard'
import { getOrderPage } from '../../api/orders'
import { onWorkplaceChange } from '../../common/onWorkplaceChange'
import { useLoaded } from '../../common/useLoaded'
import { useAuthStore } from '../../core/useAuthStore'

/** What the home screen shows of the current store. Each part loads, fails and is tried again on its own. */
export function useDashboard() {
  const auth = useAuthStore()
  const part = <T>(read: (storeId: number) => Promise<T>) => {
    const loaded = useLoaded(() => read(auth.currentStoreId), '请稍后重试')
    return {
      loaded,
      /** Empties the part first, so that the former store's figures aren't shown while it loads. */
      load(): void {
        loaded.clear()
        if (auth.currentStoreId > 0) void loaded.load()
      },
    }
  }
  const summary = part(getDashboardSummary)
  const orders = part(async store_id => (await getOrderPage({ page: 1, limit: 5, store_id })).data)
  const reminders = part(async storeId => (await getDashboardReminders(storeId)).reminders)

  onWorkplaceChange(() => [summary, orders, reminders].forEach(({ load }) => load()))

  return reactive({ summary, orders, reminders })
}
