import {
  cancelWarehouseTransfer,
  receiveWarehouseTransfer,
  sendWarehouseTransfer,
  type StockTransfer,
  type StockTransferStatus,
} from '../../api/stock'
import type { Question } from '../../common/deeds/confirmThen'

export interface TransferAction {
  label: string
  /** The state in which the action is offered, and the one that it leads to. */
  from: StockTransferStatus
  to: StockTransferStatus
  /** Which of the two stores may do it. */
  side: 'source_store_id' | 'target_store_id'
  key: string
  run: (id: number) => Promise<unknown>
  question?: Question
  done: string
}

export const transferStates: Record<StockTransferStatus, string> = {
  DRAFT: '待发出',
  SENT: '在途',
  RECEIVED: '已接收',
  CANCELLED: '已取消',
}

const transferActions: TransferAction[] = [
  {
    label: '发出',
    from: 'DRAFT',
    to: 'SENT',
    side: 'source_store_id',
    key: 'laundry_stock_transfer_send',
    run: sendWarehouseTransfer,
    done: '已发出',
  },
  {
    label: '整单接收',
    from: 'SENT',
    to: 'RECEIVED',
    side: 'target_store_id',
    key: 'laundry_stock_transfer_receive',
    run: receiveWarehouseTransfer,
    question: { title: '调拨接收', text: '确认已核对全部物资和数量，并整单接收？', yes: '确认接收' },
    done: '已整单接收',
  },
  {
    label: '取消',
    from: 'DRAFT',
    to: 'CANCELLED',
    side: 'source_store_id',
    key: 'laundry_stock_transfer_cancel',
    run: cancelWarehouseTransfer,
    question: { title: '取消调拨', text: '确认取消这张待发出调拨单？', yes: '取消调拨', no: '返回', danger: true },
    done: '已取消',
  },
]

/** What the store may do with a transfer. */
export const actionsFor = (transfer: StockTransfer, storeId: number, may: (key: string) => boolean) =>
  transferActions.filter(({ from, side, key }) => transfer.status === from && transfer[side] === storeId && may(key))
