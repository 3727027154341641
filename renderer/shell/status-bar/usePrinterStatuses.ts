import { useEventListener } from '@vueuse/core'
import { ref } from 'vue'
import { useLatest } from '../../common/useLatest'
import { useAuthStore } from '../../core/useAuthStore'
import {
  isPrintBridgeReady,
  listLocalPrinters,
  printConfigChangedEvent,
  printScope,
  readLocalPrintConfig,
} from '../../printing/printingClient'
import { useKeptFresh } from '../useKeptFresh'
import { createPrinterStatuses, resolvePrinterStatuses } from './printerStatus'

/** Whether the current store's printers are there, looked up again whenever that may have changed. */
export function usePrinterStatuses() {
  const auth = useAuthStore()
  const statuses = ref(createPrinterStatuses('checking'))
  const { latest, drop } = useLatest()

  async function refresh(): Promise<void> {
    drop()
    const { isAuthenticated, workspaceType, siteId, currentStoreId } = auth
    if (!isAuthenticated || workspaceType !== 'STORE' || siteId <= 0 || currentStoreId <= 0) {
      statuses.value = createPrinterStatuses('unconfigured')
      return
    }
    if (!isPrintBridgeReady()) {
      statuses.value = createPrinterStatuses('failed')
      return
    }
    statuses.value = createPrinterStatuses('checking')
    try {
      const found = await latest(async () =>
        resolvePrinterStatuses(
          ...(await Promise.all([readLocalPrintConfig(printScope(siteId, currentStoreId)), listLocalPrinters()])),
        ),
      )
      if (found) statuses.value = found
    } catch {
      statuses.value = createPrinterStatuses('failed')
    }
  }

  useKeptFresh(refresh)
  useEventListener(window, ['focus', printConfigChangedEvent], refresh)

  return statuses
}
