import { computed, reactive } from 'vue'
import {
  confirmWarehouseDocument,
  createWarehouseDocument,
  getWarehouseLedger,
  type StockBalance,
  type StockDocument,
  type StockDocumentRequest,
  type StockDocumentType,
  type StockReasonCode,
} from '../../api/stock'
import { carryOut } from '../../common/deeds/carryOut'
import { requestNumber } from '../../common/deeds/requestNumber'
import { decimalValid } from '../stockRules'
import { useSubmission } from '../useSubmission'

const titles: Record<StockDocumentType, string> = { IN: '商品入库', OUT: '商品出库', ADJUST: '库存调整' }

/** One document that books an item in or out, or its counted quantity. It outlives its dialog until it is done. */
export function useBooking(storeId: number, type: StockDocumentType, item: StockBalance | null, changed: () => void) {
  const isCount = type === 'ADJUST'
  const title = titles[type]
  const form = reactive({
    item,
    quantity: isCount ? item?.qty || '0' : '1',
    reason: (isCount ? 'COUNT' : 'DAILY') as StockReasonCode,
    remark: '',
  })

  const submission = useSubmission<StockDocumentRequest, StockDocument>({
    create: createWarehouseDocument,
    finish: ({ id }) => confirmWarehouseDocument(id),
    async isFinished({ id }, { items }) {
      const { data } = await getWarehouseLedger(storeId, items[0]?.item_id ?? 0, 1)
      // A transfer may have the same id.
      return data.some(({ document_id, movement_type }) => document_id === id && movement_type === type)
    },
  })

  function request(): StockDocumentRequest {
    const line = { item_id: form.item?.id ?? 0 }
    return {
      store_id: storeId,
      type,
      reason_code: form.reason,
      remark: form.remark,
      idempotency_key: requestNumber('POS_'),
      items: [isCount ? { ...line, counted_qty: form.quantity } : { ...line, quantity: form.quantity }],
    }
  }

  function complaint() {
    if (!form.item) return { field: 'item', text: '请选择商品' }
    if (submission.state.created || decimalValid(form.quantity, 3, !isCount)) return undefined
    return { field: 'quantity', text: '请输入有效数量，最多三位小数' }
  }

  const save = () =>
    carryOut({
      act: () => submission.submit(request).finally(changed),
      done: `${title}完成`,
      failure: '库存单据处理失败',
      name: `${title}“${form.item?.name}”`,
    })

  return {
    storeId,
    title,
    isCount,
    form,
    submission: submission.state,
    isPending: computed(() => submission.state.request !== null),
    complaint,
    save,
  }
}

export type Booking = ReturnType<typeof useBooking>
