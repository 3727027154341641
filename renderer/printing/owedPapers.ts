import type { PrintTemplateCode } from '../../bridge/desktop-api'
import { forget, isSaid } from '../common/reminders/remind'

/** Papers that should have been printed and weren't, by the order's id. */
const owed = new Map<number, Set<PrintTemplateCode>>()

/** The subject of reminders about an order's missing papers. They end when the last of these is printed. */
export const papersOf = (orderId: number) => `订单 #${orderId} 的单据`

/** The subject of reminders about a garment's missing tag. They end when it is printed. */
export const tagOf = (itemId: number) => `衣物 #${itemId} 的标签`

export function owePapers(orderId: number, ...papers: PrintTemplateCode[]): void {
  owed.set(orderId, new Set([...(owed.get(orderId) ?? []), ...papers]))
}

export function paperIsPrinted(orderId: number, paper: PrintTemplateCode): void {
  // After a restart only the reminder is left. It doesn't say which papers are missing, so both are assumed.
  const left = owed.get(orderId) ?? new Set(isSaid(papersOf(orderId)) ? ['ORDER_RECEIPT', 'WASH_LABEL'] : [])
  left.delete(paper)
  if (left.size) return void owed.set(orderId, left)
  owed.delete(orderId)
  forget(papersOf(orderId))
}
