import { computed, reactive } from 'vue'
import {
  createWarehouseTransfer,
  getWarehouseTransfers,
  sendWarehouseTransfer,
  type StockBalance,
  type StockTransfer,
  type StockTransferRequest,
  type StockTransferStatus,
} from '../../api/stock'
import { findRow } from '../../common/lists/allRows'
import { carryOut } from '../../common/deeds/carryOut'
import { forget } from '../../common/reminders/remind'
import { requestNumber } from '../../common/deeds/requestNumber'
import { formChanges } from '../../common/deeds/useLeaveQuestion'
import { decimalValid } from '../stockRules'
import { useSubmission } from '../useSubmission'

interface TransferLine {
  /** The line's name in the form, by which a complaint finds it. */
  field: string
  item: StockBalance | null
  quantity: string
}

const mostLines = 100

export async function isTransferInState(
  storeId: number,
  id: number,
  ...states: StockTransferStatus[]
): Promise<boolean> {
  const transfer = await findRow(
    ({ page }) => getWarehouseTransfers(storeId, page),
    one => one.id === id,
  )
  return transfer !== undefined && states.includes(transfer.status)
}

/** A transfer of goods to another store. Once submitted, it outlives its dialog until the goods are on their way. */
export function useTransfer(storeId: number, changed: () => void) {
  let lastLine = 0
  const newLine = (): TransferLine => ({ field: `line-${++lastLine}`, item: null, quantity: '1' })
  const form = reactive({ target: 0, remark: '', lines: [newLine()] })
  const isFull = computed(() => form.lines.length >= mostLines)
  const { isChanged } = formChanges(() => form)

  const { state, submit } = useSubmission<StockTransferRequest, StockTransfer>({
    create: createWarehouseTransfer,
    finish: ({ id }) => sendWarehouseTransfer(id),
    isFinished: ({ id }) => isTransferInState(storeId, id, 'SENT', 'RECEIVED'),
  })

  const request = (): StockTransferRequest => ({
    source_store_id: storeId,
    target_store_id: form.target,
    reason_code: 'TRANSFER',
    remark: form.remark,
    idempotency_key: requestNumber('POS_'),
    items: form.lines.map(({ item, quantity }) => ({ item_id: item?.id ?? 0, quantity })),
  })

  function complaint() {
    if (state.request) return undefined
    const items = form.lines.map(({ item }) => item?.id)
    const wrong = form.lines.find(
      ({ item, quantity }, at) => !item || items.indexOf(item.id) < at || !decimalValid(quantity, 3, true),
    )
    if (form.target && !wrong) return undefined
    return { field: form.target ? wrong?.field : 'target', text: '请选择接收门店、不同物资并输入有效数量' }
  }

  const name = '调拨发出'
  const save = () =>
    carryOut({
      act: () => submit(request).finally(changed),
      done: '调拨单已发出，等待接收门店整单签收',
      failure: '调拨发出失败',
      name,
    })

  return {
    storeId,
    form,
    /** False once the draft was created: it can be sent from the list then. */
    isUnsaved: () => isChanged() && !state.created,
    submission: state,
    isPending: computed(() => state.request !== null),
    addLine: () => void form.lines.push(newLine()),
    isFull,
    removeLine: (line: TransferLine) => (form.lines = form.lines.filter(({ field }) => field !== line.field)),
    complaint,
    save,
    /** For a transfer that was sent or cancelled elsewhere after its form had failed to send it. */
    endReminder: () => void forget(name),
  }
}

export type Transfer = ReturnType<typeof useTransfer>
