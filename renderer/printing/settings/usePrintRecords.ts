import { ref, watch } from 'vue'
import { getPrintLogPage, type PrintLogQuery } from '../../api/printing'
import { usePagedList } from '../../common/usePagedList'
import type { PrintStore } from './usePrintStore'

/** The newest records of the store's print log, read each time somebody opens them. */
export function usePrintRecords({ scope, isReady, ensureScope }: PrintStore, isOpen: () => boolean) {
  const recordTemplate = ref<PrintLogQuery['template_code']>('')
  const recordStatus = ref<PrintLogQuery['status']>('')
  const list = usePagedList(getPrintLogPage, {
    limit: 50,
    failure: '读取打印记录失败',
    filters: () => ({
      store_id: scope.value.storeId,
      template_code: recordTemplate.value,
      status: recordStatus.value,
    }),
    keepRows: true,
  })

  const loadRecords = async () => {
    if (ensureScope()) await list.search()
  }

  watch(isOpen, open => open && loadRecords(), { immediate: true })
  watch(scope, () => {
    list.clear()
    if (isOpen() && isReady()) void list.search()
  })

  return { recordTemplate, recordStatus, list, loadRecords }
}
