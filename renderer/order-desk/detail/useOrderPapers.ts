import { ElMessage } from 'element-plus'
import { reactive, ref, shallowRef } from 'vue'
import type { PrintScope, PrintTemplateCode } from '../../../bridge/desktop-api'
import type { LaundryOrderDetail, LaundryOrderItem } from '../../api/orders'
import { getOrderPrintData, type PrintDataEnvelope } from '../../api/printing'
import { copyText } from '../../common/copyText'
import { useAuthStore } from '../../core/useAuthStore'
import { printScope } from '../../printing/printingClient'
import type { OrderDesk } from '../desk/useOrderDesk'

/** Printing an order's receipt and wash labels, and copying the code of a garment. */
export function useOrderPapers(work: OrderDesk['work']) {
  const auth = useAuthStore()
  /** What the print preview shows, before anything is printed. */
  const preview = shallowRef<{ envelope: PrintDataEnvelope; scope: PrintScope } | null>(null)
  const copyingQrItemId = ref(0)

  async function manualPrintOrder({ id, store_id }: LaundryOrderDetail, template: PrintTemplateCode): Promise<void> {
    const envelope = await work.fetchFor(template, () => getOrderPrintData(id, template), '打印失败')
    if (envelope) preview.value = { envelope, scope: printScope(auth.siteId, store_id) }
  }

  async function copyGarmentQr(order: LaundryOrderDetail, item: LaundryOrderItem): Promise<void> {
    if (copyingQrItemId.value) return
    copyingQrItemId.value = item.id
    try {
      const { order_id, documents } = await getOrderPrintData(order.id, 'WASH_LABEL')
      const label = documents.find(({ order_item_id }) => Number(order_item_id) === item.id)
      if (Number(order_id) !== order.id || !label?.qr_payload) throw new Error()
      await copyText(label.qr_payload)
      ElMessage.success('衣物二维码内容已复制，可粘贴到扫码页手动输入')
    } catch {
      ElMessage.error('复制衣物二维码失败，请稍后重试')
    } finally {
      copyingQrItemId.value = 0
    }
  }

  return reactive({
    preview,
    closePreview: () => void (preview.value = null),
    manualPrintOrder,
    copyingQrItemId,
    copyGarmentQr,
  })
}
