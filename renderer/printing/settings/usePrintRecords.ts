import { ElMessage } from 'element-plus'
import { onMounted, reactive, ref, shallowRef, watch } from 'vue'
import { getPrintLogPage, getReprintData, type PrintDataEnvelope, type PrintLogQuery } from '../../api/printing'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'
import { usePagedList } from '../../common/usePagedList'
import { printEnvelope } from '../printEnvelope'
import type { PrintStore } from './usePrintStore'

/** The newest records of the store's print log, and printing one of them again. */
export function usePrintRecords({ scope, isReady, ensureScope }: PrintStore) {
  const filters = reactive<Pick<PrintLogQuery, 'template_code' | 'status'>>({ template_code: '', status: '' })
  const { rows, loading, search } = usePagedList(getPrintLogPage, {
    limit: 50,
    failure: '读取打印记录失败',
    filters: () => ({ ...filters, store_id: scope.value.storeId }),
    keepRows: true,
  })

  const loadRecords = async () => {
    if (ensureScope()) await search()
  }

  const reprintData = useLatest()
  const reprintingId = ref(0)
  const envelope = shallowRef<PrintDataEnvelope | null>(null)
  const previewOpen = ref(false)
  const printing = ref(false)

  async function reprint(id: number): Promise<void> {
    if (reprintData.loading.value || !ensureScope()) return
    reprintingId.value = id
    try {
      const data = await reprintData.latest(() => getReprintData(id))
      if (!data) return
      envelope.value = data
      previewOpen.value = true
    } catch (error) {
      ElMessage.error(errorText(error, '读取补打数据失败'))
    } finally {
      reprintingId.value = 0
    }
  }

  async function printAgain(chosen: PrintDataEnvelope): Promise<void> {
    if (printing.value) return
    printing.value = true
    try {
      const { success, error } = await printEnvelope(scope.value, chosen)
      if (!success) throw new Error(error)
      ElMessage.success('重新打印任务已发送')
      previewOpen.value = false
      void loadRecords()
    } catch (error) {
      ElMessage.error(errorText(error, '重新打印失败'))
    } finally {
      printing.value = false
    }
  }

  onMounted(loadRecords)
  watch(scope, () => {
    reprintData.drop()
    previewOpen.value = false
    rows.value = []
    if (isReady()) void search()
  })

  return { filters, rows, loading, loadRecords, reprintingId, reprint, envelope, previewOpen, printing, printAgain }
}
