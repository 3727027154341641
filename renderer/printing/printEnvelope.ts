import { promiseTimeout } from '@vueuse/core'
import type { PrintResult, PrintScope } from '../../bridge/desktop-api'
import { addPrintLog, type PrintDataEnvelope } from '../api/printing'
import { errorText } from '../common/values/errorText'
import { forget } from '../common/reminders/remind'
import { noteLabels, paperIsPrinted, tagOf } from './owedPapers'
import { executeLocalPrint, readLocalPrintConfig, roleOfTemplate } from './printingClient'

/** The most documents that the host takes in one job. A hotel's order may have more garments. */
const mostDocuments = 100

/** How long to wait for the print log. The customer is waiting meanwhile, between the receipt and the labels. */
const patienceWithLog = 2000

/**
 * Prints what the back-end returned on the store's printer, and writes it into the print log.
 * A print that fails is a result, not an exception, and is in the log too. Only if the printer's settings can't be read
 * does this throw, and the log gets nothing.
 */
export async function printEnvelope(scope: PrintScope, envelope: PrintDataEnvelope): Promise<PrintResult> {
  const portion = { ...envelope, documents: envelope.documents.slice(0, mostDocuments) }
  const rest = { ...envelope, documents: envelope.documents.slice(mostDocuments) }
  const result = await print(scope, portion)
  // After a failure the rest isn't printed, so the log gets a failure for all of it. If the log can't be written, that
  // is ignored: only the paper matters.
  const tried = result.success ? portion : envelope
  noteLabels(tried, result.success)
  const reported = reportPrint(tried, result).catch(() => {})
  await Promise.race([reported, promiseTimeout(patienceWithLog)])
  if (!result.success) return result
  if (rest.documents.length) return printEnvelope(scope, rest)
  if (envelope.template_code !== 'GARMENT_TAG') paperIsPrinted(envelope.order_id, envelope.template_code)
  else for (const { order_item_id } of envelope.documents) forget(tagOf(order_item_id ?? 0))
  return result
}

async function print(scope: PrintScope, { template_code, documents }: PrintDataEnvelope): Promise<PrintResult> {
  try {
    return await executeLocalPrint(scope, { templateCode: template_code, documents })
  } catch (error) {
    const { deviceName, copies } = (await readLocalPrintConfig(scope))[roleOfTemplate(template_code)]
    return { success: false, deviceName, copies, error: errorText(error, '打印失败') }
  }
}

/** One record for each document, and one for a print that had none. */
async function reportPrint({ template_code, order_id, documents }: PrintDataEnvelope, result: PrintResult) {
  const printed = documents.length ? documents : [{}]
  await Promise.all(
    printed.map(document =>
      addPrintLog({
        order_id: document.order_id ?? order_id,
        order_item_id: document.order_item_id ?? 0,
        template_code,
        device_name: result.deviceName,
        copies: result.copies,
        status: result.success ? 'SUCCESS' : 'FAILED',
        error_message: result.error ?? '',
      }),
    ),
  )
}
