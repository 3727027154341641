import type { StockBalance, StockCategory, StockMovementType, StockStatus } from '../api/stock'

/** Whether the text is a number with at most `scale` decimals: three for quantities, two for money. */
export function decimalValid(text: string, scale: number, positive = false): boolean {
  return new RegExp(`^(?:0|[1-9]\\d{0,8})(?:\\.\\d{1,${scale}})?$`).test(text) && (!positive || Number(text) > 0)
}

export type ItemState = Exclude<StockStatus, 'attention'>

export function statusOf({ status, qty, warning_qty }: StockBalance): ItemState {
  if (Number(status) !== 1) return 'inactive'
  const [quantity, level] = [Number(qty), Number(warning_qty)]
  if (quantity <= 0) return 'low'
  return level > 0 && quantity <= level ? 'warning' : 'normal'
}

export const statusLabels: Record<ItemState, string> = {
  normal: '正常',
  warning: '库存预警',
  low: '库存不足',
  inactive: '已停用',
}

const movementLabels: Record<StockMovementType, string> = {
  IN: '入库',
  OUT: '出库',
  ADJUST: '盘点',
  TRANSFER_OUT: '调拨发出',
  TRANSFER_IN: '调拨接收',
}

export const movementLabel = (type: string) => (movementLabels as Record<string, string>)[type] ?? type

/** All categories in one list, each followed by those below it. */
export const flatCategories = (tree: readonly StockCategory[]): StockCategory[] =>
  tree.flatMap(category => [category, ...flatCategories(category.children ?? [])])

export interface CategoryNode {
  id: number
  label: string
  /** Counts the items of all categories below it, too. */
  count: number
  children: CategoryNode[]
}

export function categoryNodes(tree: readonly StockCategory[], counts: Record<string, number>): CategoryNode[] {
  return tree.map(({ id, name, children }) => {
    const below = categoryNodes(children ?? [], counts)
    const count = below.reduce((sum, node) => sum + node.count, counts[id] ?? 0)
    return { id, label: name, count, children: below }
  })
}
