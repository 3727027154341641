import type { PrinterRole, PrintResult, PrintTemplateCode } from '../../bridge/desktop-api'
import { templateRoles } from '../../bridge/print-templates'
import { serialQueue } from '../serial-queue'
import { normalizeJob } from './print-job'
import { renderPage } from './print-page'
import { normalizeScope } from './print-settings'
import { printPage } from './print-window'
import { readPrintConfig } from './printer-config'
import { sampleDocument } from './sample-document'

/** A queue for each kind of paper, so that a printer that hangs doesn't hold up the others. */
const queues = { ORDER_RECEIPT: serialQueue(), WASH_LABEL: serialQueue(), GARMENT_TAG: serialQueue() }

/** Prints on the store's printer for the job's template, with the settings that count when the job's turn comes. */
export async function executePrint(scope: unknown, job: unknown): Promise<PrintResult> {
  const store = normalizeScope(scope)
  const checked = normalizeJob(job)
  return queues[checked.templateCode](async () => {
    const settings = (await readPrintConfig(store))[templateRoles[checked.templateCode]]
    return printPage(await renderPage(checked, settings), settings)
  })
}

/** Prints a made-up document, so that paper, printer and settings can be tried. */
export async function testPrinter(scope: unknown, role: unknown): Promise<PrintResult> {
  const known = Object.entries(templateRoles) as [PrintTemplateCode, PrinterRole][]
  const found = known.find(([, printer]) => printer === role)
  if (!found) throw new Error('打印机用途无效')
  return executePrint(scope, { templateCode: found[0], documents: [sampleDocument(found[1])] })
}
