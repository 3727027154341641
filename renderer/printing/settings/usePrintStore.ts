import { ElMessage } from 'element-plus'
import { computed } from 'vue'
import { useAuthStore } from '../../core/useAuthStore'
import { isPrintBridgeReady, printBridgeRestartMessage, printScope } from '../printing-client'

export type PrintStore = ReturnType<typeof usePrintStore>

/** The store whose printers are set up: the chosen one, or else the one that the user works in. */
export function usePrintStore(chosenStoreId: () => number) {
  const auth = useAuthStore()
  const scope = computed(() => printScope(auth.siteId, chosenStoreId() || auth.currentStoreId))
  const hasStore = computed(() => scope.value.siteId > 0 && scope.value.storeId > 0)
  const isReady = () => isPrintBridgeReady() && hasStore.value

  /** False after saying what is missing. */
  function ensureScope(): boolean {
    if (!isReady()) ElMessage.warning(isPrintBridgeReady() ? '请先选择门店' : printBridgeRestartMessage)
    return isReady()
  }

  return { scope, hasStore, isReady, ensureScope }
}
