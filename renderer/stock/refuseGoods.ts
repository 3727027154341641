import { ElMessage } from 'element-plus'
import { hasCode } from './stockRules'
import type { StockOptions } from './useStockOptions'

/** What is typed next was meant for the goods that weren't entered: it mustn't change others, or book them. */
export function refuseGoods(reason: string): void {
  ElMessage.warning({ message: reason, grouping: true })
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** A delivery's number may be scanned into the remark; goods were meant for the document. */
export const tellOfGoodsIn = (options: StockOptions) => (code: string) =>
  options.items.some(item => hasCode(item, code)) && refuseGoods('刚才扫描的商品写入了备注，未录入')
