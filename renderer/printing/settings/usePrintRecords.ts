import { reactive, watch } from 'vue'
import { getPrintLogPage, type PrintLogQuery } from '../../api/printing'
import { usePagedList } from '../../common/lists/usePagedList'
import type { PrintStore } from './usePrintStore'

/** The newest records of the store's print log, read each time somebody opens them. */
export function usePrintRecords(store: PrintStore, isOpen: () => boolean) {
  const filters: Pick<PrintLogQuery, 'template_code' | 'status'> = reactive({ template_code: '', status: '' })
  const list = usePagedList(getPrintLogPage, {
    limit: 50,
    failure: '读取打印记录失败',
    filters: () => ({ store_id: store.scope.storeId, ...filters }),
    keepRowsOnFailure: true,
  })

  const load = () => void (store.ensureScope() && list.search())

  watch(isOpen, open => open && load(), { immediate: true })
  watch(
    () => store.scope,
    () => {
      list.clear()
      if (isOpen() && store.isReady()) void list.search()
    },
  )

  return reactive({ filters, list, load })
}
