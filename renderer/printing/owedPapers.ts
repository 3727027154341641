import type { PrintTemplateCode } from '../../bridge/desktop-api'
import type { PrintDataEnvelope } from '../api/printing'
import { forget, isSaid } from '../common/reminders/remind'

/** Papers that should have been printed and weren't, by the order's id. */
const owed = new Map<number, Set<PrintTemplateCode>>()

/** Garments whose wash label failed to print, with their order's id. */
const unlabelled = new Map<number, number>()

/** The subject of reminders about an order's missing papers. They end when the last of these is printed. */
export const papersOf = (orderId: number) => `订单 #${orderId} 的单据`

/** The subject of reminders about a garment's missing tag. They end when it is printed. */
export const tagOf = (itemId: number) => `衣物 #${itemId} 的标签`

export function owePapers(orderId: number, ...papers: PrintTemplateCode[]): void {
  owed.set(orderId, new Set([...(owed.get(orderId) ?? []), ...papers]))
}

/** Notes which garments lack their wash label after a print. Labels can be printed again one by one. */
export function noteLabels({ template_code, order_id, documents }: PrintDataEnvelope, arePrinted: boolean): void {
  if (template_code !== 'WASH_LABEL') return
  for (const { order_item_id = 0 } of documents) {
    if (arePrinted) unlabelled.delete(order_item_id)
    else unlabelled.set(order_item_id, order_id)
  }
}

export function paperIsPrinted(orderId: number, paper: PrintTemplateCode): void {
  if (paper === 'WASH_LABEL' && [...unlabelled.values()].includes(orderId)) return
  // After a restart only the reminder is left. It doesn't say which papers are missing, so both are assumed.
  const left = owed.get(orderId) ?? new Set(isSaid(papersOf(orderId)) ? ['ORDER_RECEIPT', 'WASH_LABEL'] : [])
  left.delete(paper)
  if (left.size) return void owed.set(orderId, left)
  owed.delete(orderId)
  forget(papersOf(orderId))
}
