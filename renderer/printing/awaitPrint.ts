import { promiseTimeout } from '@vueuse/core'
import type { PrintResult } from '../../bridge/desktop-api'
import { errorText } from '../common/values/errorText'
import { remind, remindUntilRestart, sayAfterRestart, type ReminderDetails } from '../common/reminders/remind'
import { printFailure } from './printFailure'

/** How long a customer can wait for a printer. */
const patience = 10_000

/**
 * Waits for a print and returns its complaint, if any. A print that takes longer goes on: the clerk is warned not to
 * print again as long as the paper may still come out, and a late complaint becomes a reminder with these `details`.
 */
export async function awaitPrint(print: Promise<string>, subject: string, details?: ReminderDetails): Promise<string> {
  const hasEnded = sayAfterRestart(`${subject} 打印时程序中断，请先查看已打出的纸张，缺少的再补打`, details)
  print.then(hasEnded, hasEnded)
  const complaint = await Promise.race([print, promiseTimeout(patience)])
  if (complaint !== undefined) return complaint
  void tellLater(print, subject, details)
  return ''
}

async function tellLater(print: Promise<string>, subject: string, details?: ReminderDetails): Promise<void> {
  const notice = remindUntilRestart(`${subject} 打印尚未完成，纸张可能稍后打出，请先查看打印机，勿重复打印`, {
    number: details?.number,
  })
  const complaint = await print.catch(error => errorText(error, '打印失败'))
  notice.close()
  if (complaint) remind(complaint.includes(subject) ? complaint : `${complaint}（${subject}）`, details)
}

/** Like `awaitPrint`, for a print that somebody has started by hand: a failure is thrown. */
export const awaitResult = (print: Promise<PrintResult>, subject: string, details?: ReminderDetails): Promise<string> =>
  awaitPrint(print.then(complainOfFailure), subject, details)

function complainOfFailure(result: PrintResult): string {
  if (!result.success) throw new Error(printFailure(result))
  return ''
}
