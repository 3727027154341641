import { errorText } from '../common/values/errorText'
import { skipReasons, type AutoPrintOutcome } from '../printing/autoPrint'

/** How the printing of one kind of an order's papers has ended. */
export type PrintOutcome = Pick<AutoPrintOutcome, 'attempted' | 'success' | 'message'>

/**
 * A warning if an order's papers weren't printed automatically; empty if there is nothing to say. It names the order,
 * since the clerk may have gone on to the next one. Where no printer was ever chosen, it doesn't: nobody waits for
 * papers there.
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
