import type { StockBalance, StockDocumentType } from '../../api/stock'

/** What can be done with an item, from the table and from its card. */
export interface RowDeeds {
  canOperate: boolean
  canSetWarning: boolean
  book: (type: StockDocumentType, item: StockBalance) => void
  showLedger: (item: StockBalance) => void
  warn: (item: StockBalance) => void
  edit: (item: StockBalance) => void
  toggle: (item: StockBalance) => void
  remove: (item: StockBalance) => void
}

export const isInUse = ({ status }: StockBalance) => Number(status) === 1
