import { errorText } from '../common/values/errorText'
import { skipReasons, type AutoPrintOutcome } from '../printing/autoPrint'

/** What became of one printer role after an order was made. */
export type PrintOutcome = Pick<AutoPrintOutcome, 'attempted' | 'success' | 'message'>

/**
 * What the clerk should know of the automatic printing; empty when nothing. It names the order whose papers are missing,
 * for the next one may be in hand by now; where no printer was ever chosen, nobody waits for them.
 */
export async function printWarning(print: () => Promise<PrintOutcome[]>, order: string): Promise<string> {
  try {
    const outcomes = await print()
    const failed = outcomes.filter(({ attempted, success }) => attempted && !success)
    const skippedFor = (reason: string) => outcomes.some(({ attempted, message }) => !attempted && message === reason)
    const reasons = [...new Set(failed.map(({ message }) => message))].join('；')
    if (failed.length) return `订单已创建，但自动打印失败：${reasons}（${order}）`
    if (skippedFor(skipReasons.notInstalled)) return `订单已创建；系统未检测到已配置打印机，自动打印已跳过（${order}）`
    if (skippedFor(skipReasons.noPrinter)) return '订单已创建；部分自动打印已跳过，请先在打印设置中选择打印机'
    return ''
  } catch (error) {
    return `订单已创建，但未能执行自动打印：${errorText(error, '打印配置不可用')}（${order}）`
  }
}
