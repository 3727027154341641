// What is printed by itself: receipt and wash labels when an order was made, a tag when a garment was hung up.
import { promiseTimeout } from '@vueuse/core'
import type { PrinterRoleConfig, PrintTemplateCode, SystemPrinter } from '../../bridge/desktop-api'
import { getItemPrintData, getOrderPrintData, type PrintDataEnvelope } from '../api/printing'
import { errorText } from '../common/values/errorText'
import { owePapers } from './owedPapers'
import { printEnvelope } from './printEnvelope'
import { printFailure } from './printFailure'
import {
  hasInstalledPrinter,
  listLocalPrinters,
  printScope,
  readLocalPrintConfig,
  roleOfTemplate,
} from './printingClient'

export interface AutoPrintOutcome {
  templateCode: PrintTemplateCode
  /** False if printing was skipped. `success` is true then, and `message` says why. */
  attempted: boolean
  success: boolean
  message: string
}

/** Why printing was skipped. The user has to do something about the last two. */
export const skipReasons = {
  disabled: '打印机已停用',
  byHand: '已关闭自动打印',
  noPrinter: '尚未配置打印机',
  notInstalled: '系统中未检测到已配置打印机',
}

export async function autoPrintOrder(orderId: number, siteId: number, storeId: number): Promise<AutoPrintOutcome[]> {
  const autoPrint = await automaticPrinter(siteId, storeId)
  async function print(paper: PrintTemplateCode): Promise<AutoPrintOutcome> {
    const outcome = await autoPrint(paper, template => getOrderPrintData(orderId, template))
    // Where no printer was ever chosen, nobody waits for papers.
    if (!outcome.success || outcome.message === skipReasons.notInstalled) owePapers(orderId, paper)
    return outcome
  }
  const receipt = print('ORDER_RECEIPT')
  // The labels don't wait for long if the receipt printer hangs.
  await Promise.race([receipt, promiseTimeout(5000)])
  return Promise.all([receipt, print('WASH_LABEL')])
}

/** Whoever calls this also reminds the clerk of a tag that wasn't printed. */
export async function autoPrintGarmentTag(itemId: number, siteId: number, storeId: number): Promise<AutoPrintOutcome> {
  const autoPrint = await automaticPrinter(siteId, storeId)
  return autoPrint('GARMENT_TAG', template => getItemPrintData(itemId, template))
}

async function automaticPrinter(siteId: number, storeId: number) {
  const scope = printScope(siteId, storeId)
  const config = await readLocalPrintConfig(scope)
  let installed: SystemPrinter[] | undefined

  return async (
    templateCode: PrintTemplateCode,
    getPrintData: (template: PrintTemplateCode) => Promise<PrintDataEnvelope>,
  ): Promise<AutoPrintOutcome> => {
    const role = config[roleOfTemplate(templateCode)]
    let skipped = reasonToSkip(role)
    if (!skipped) {
      installed ??= await listLocalPrinters()
      if (!hasInstalledPrinter(installed, role.deviceName)) skipped = skipReasons.notInstalled
    }
    if (skipped) return { templateCode, attempted: false, success: true, message: skipped }

    try {
      const result = await printEnvelope(scope, await getPrintData(templateCode))
      const { success } = result
      return { templateCode, attempted: true, success, message: success ? '打印成功' : printFailure(result) }
    } catch (error) {
      return { templateCode, attempted: true, success: false, message: errorText(error, '打印失败') }
    }
  }
}

function reasonToSkip({ enabled, autoPrint, deviceName }: PrinterRoleConfig): string {
  if (!enabled) return skipReasons.disabled
  if (!autoPrint) return skipReasons.byHand
  return deviceName ? '' : skipReasons.noPrinter
}
