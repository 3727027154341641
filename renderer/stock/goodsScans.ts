import { ElMessage } from 'element-plus'
import { useStrayScans } from '../common/input/scanTakers'
import { hasCode } from './stockRules'
import type { StockOptions } from './useStockOptions'

/** Also takes the cursor away: what is typed next is meant for the refused goods, and mustn't change or book others. */
export function refuseGoods(reason: string): void {
  ElMessage.warning({ message: reason, grouping: true })
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Goods that are scanned beside their field, in a document that lies so many dialogs deep. */
export const useGoodsScans = (depth: number, options: StockOptions, take: (code: string) => unknown) =>
  useStrayScans(take, {
    depth,
    // A delivery's number may be scanned into the remark; goods were meant for the document.
    inText: code =>
      options.items.some(item => hasCode(item, code)) &&
      refuseGoods('刚才扫描的条码写进了备注，商品未录入，请重新扫描'),
    refusal: '刚才扫描的商品未录入，请先关闭窗口再重新扫描',
  })
