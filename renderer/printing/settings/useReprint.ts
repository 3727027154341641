import { ElMessage } from 'element-plus'
import { ref, shallowRef, watch } from 'vue'
import { getReprintData, type PrintDataEnvelope } from '../../api/printing'
import { errorText } from '../../common/errorText'
import { useLatest } from '../../common/useLatest'
import { printEnvelope } from '../printEnvelope'
import type { PrintStore } from './usePrintStore'

/** Prints a record of the print log again, on the printer that the store uses now. */
export function useReprint({ scope, ensureScope }: PrintStore, onPrinted: () => Promise<void>) {
  const { loading, latest, drop } = useLatest()
  const reprintingId = ref(0)
  const envelope = shallowRef<PrintDataEnvelope | null>(null)
  const previewOpen = ref(false)
  const printing = ref(false)

  async function reprint(id: number): Promise<void> {
    if (loading.value || !ensureScope()) return
    reprintingId.value = id
    try {
      const data = await latest(() => getReprintData(id))
      if (!data) return
      envelope.value = data
      previewOpen.value = true
    } catch (error) {
      ElMessage.error(errorText(error, '读取补打数据失败'))
    } finally {
      reprintingId.value = 0
    }
  }

  async function confirmDataPreviewPrint(chosen: PrintDataEnvelope): Promise<void> {
    if (printing.value) return
    printing.value = true
    try {
      const { success, error } = await printEnvelope(scope.value, chosen)
      if (!success) throw new Error(error)
      ElMessage.success('重新打印任务已发送')
      previewOpen.value = false
      void onPrinted()
    } catch (error) {
      ElMessage.error(errorText(error, '重新打印失败'))
    } finally {
      printing.value = false
    }
  }

  watch(scope, () => {
    drop()
    previewOpen.value = false
  })

  return { reprintingId, reprint, envelope, previewOpen, printing, confirmDataPreviewPrint }
}
