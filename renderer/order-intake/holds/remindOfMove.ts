import { effectScope, watch } from 'vue'
import type { AccessibleStore } from '../../api/stores'
import { remind } from '../../common/remind'
import { storeLabel } from '../../common/storeLabel'
import { useAuthStore } from '../../core/useAuthStore'

/**
 * A hold takes the till along to its own store, and whoever comes next is booked there, too. Said on every screen until
 * the store is changed again, if only because somebody else signs in.
 */
export function remindOfMove(store: AccessibleStore): void {
  const auth = useAuthStore()
  const { close } = remind(`门店已随挂单切换为“${storeLabel(store)}”，后续订单也开在该店`)
  effectScope(true).run(() => watch(() => auth.currentStoreId, close, { once: true }))
}
