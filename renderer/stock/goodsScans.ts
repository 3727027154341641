import { ElMessage } from 'element-plus'
import { useStrayScans } from '../common/input/scanTakers'
import { hasCode } from './stockRules'
import type { StockOptions } from './useStockOptions'

/**
 * Says why scanned goods weren't taken, and takes the focus away: what is typed next is meant for them, and mustn't
 * change or book others.
 */
export function refuseGoods(reason: string): void {
  ElMessage.warning({ message: reason, grouping: true })
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur()
}

/** Takes goods that are scanned outside their field. `depth`: how many dialogs are open, up to the document's own. */
export const useGoodsScans = (depth: number, options: StockOptions, take: (code: string) => unknown) =>
  useStrayScans(take, {
    depth,
    // Other codes, such as a delivery's number, may be scanned into the remark. Goods were meant for the document.
    inText: code =>
      options.items.some(item => hasCode(item, code)) &&
      refuseGoods('刚才扫描的条码写进了备注，商品未录入，请重新扫描'),
    refusal: '刚才扫描的商品未录入，请先关闭窗口再重新扫描',
  })
