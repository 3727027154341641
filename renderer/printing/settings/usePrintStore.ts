import { ElMessage } from 'element-plus'
import { computed, reactive } from 'vue'
import type { PrintScope } from '../../../bridge/desktop-api'
import { useAuthStore } from '../../core/useAuthStore'
import { isPrintBridgeReady, printBridgeRestartMessage, printScope } from '../printingClient'

/** The store whose printers are set up: the chosen one, or else the one that the user works in. */
export function usePrintStore(chosenStoreId: () => number) {
  const auth = useAuthStore()
  /** Stays the same object for the same store: the form starts anew with every new object. */
  const scope = computed<PrintScope>(known => {
    const { siteId } = auth
    const storeId = chosenStoreId() || auth.currentStoreId
    return known?.siteId === siteId && known.storeId === storeId ? known : printScope(siteId, storeId)
  })
  const hasStore = computed(() => scope.value.siteId > 0 && scope.value.storeId > 0)
  const isReady = () => isPrintBridgeReady() && hasStore.value

  /** False if something is missing, which the user is told. */
  function ensureScope(): boolean {
    if (!isReady()) ElMessage.warning(isPrintBridgeReady() ? '请先选择门店' : printBridgeRestartMessage)
    return isReady()
  }

  return reactive({ scope, hasStore, isReady, ensureScope })
}

export type PrintStore = ReturnType<typeof usePrintStore>
