import { watch } from 'vue'
import { useRoute, useRouter } from 'vue-router'
import { getOrderSettings } from '../api/orderSettings'
import { getAccessibleStores } from '../api/stores'
import { useIsLeft } from '../common/deeds/useIsLeft'
import { errorText } from '../common/values/errorText'
import { useAuthStore } from '../core/useAuthStore'
import type { CounterMessages } from './counterMessages'
import type { CounterState } from './counterState'
import type { useCatalogue } from './useCatalogue'
import type { useHolds } from './useHolds'

interface StartOptions {
  state: CounterState
  messages: Pick<CounterMessages, 'tell'>
  catalogue: Pick<ReturnType<typeof useCatalogue>, 'starting' | 'loadError' | 'loadCatalog' | 'loadCatalogAnew'>
  holds: Pick<ReturnType<typeof useHolds>, 'canRestore' | 'takeUp' | 'whileHolding'>
}

/** Opens the counter for a store: with its catalogue, or with the hold that the address names. */
export function useCounterStart({ state, messages, catalogue, holds }: StartOptions) {
  const auth = useAuthStore()
  const route = useRoute()
  const router = useRouter()
  const isLeft = useIsLeft()

  function askedHold(): number {
    const id = Number(route.query.hold_id ?? 0)
    return Number.isSafeInteger(id) && id > 0 && holds.canRestore() ? id : 0
  }

  /**
   * Also called by the catalogue's "重试". While a hold is being taken up, the counter is locked: its garments would go
   * to a customer who is chosen meanwhile.
   */
  const initialize = () => Promise.all([askedHold() ? holds.whileHolding(openStore) : openStore(), loadOrderRules()])

  async function openStore(): Promise<void> {
    catalogue.starting.value = true
    catalogue.loadError.value = ''
    try {
      const stores = await getAccessibleStores()
      // Somebody else may have signed in, who works in other stores.
      if (isLeft()) return
      state.stores.value = stores.filter(({ status }) => status === 1)
      // A shop whose stores are all closed keeps a current one: its garments are still handed out.
      auth.setAccessibleStores(state.stores.value.length ? state.stores.value : stores)
      const [first] = state.stores.value
      if (!first) throw new Error('当前账号没有可访问的营业门店')
      state.selectedStoreId.value = auth.currentStoreId || first.id
      auth.selectStore(state.selectedStoreId.value)
      const holdId = askedHold()
      if (!holdId) await catalogue.loadCatalog()
      else if (await holds.takeUp(holdId)) await router.replace({ name: 'order-create' })
    } catch (error) {
      catalogue.loadError.value = errorText(error, '价目表加载失败')
    } finally {
      catalogue.starting.value = false
    }
  }

  async function loadOrderRules(): Promise<void> {
    try {
      state.orderRules.value = (await getOrderSettings()).order
    } catch {
      state.orderRules.value = null
      messages.tell('warning', '订单控制设置加载失败，挂单和人工改价暂不可用')
    }
  }

  // If a hold couldn't be taken up, and the clerk turns away from it, the counter starts without it.
  watch(
    () => route.query.hold_id,
    holdId => {
      if (!holdId && route.name === 'order-create' && catalogue.loadError.value) void initialize()
    },
  )

  /** Called when the clerk has chosen another store. */
  async function onStoreChanged(): Promise<void> {
    auth.selectStore(state.selectedStoreId.value)
    state.activeHoldId.value = 0
    await catalogue.loadCatalogAnew()
  }

  return { initialize, onStoreChanged }
}
