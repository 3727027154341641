import type { PrintTemplateCode } from '../../bridge/desktop-api'
import { forget, isSaid } from '../common/reminders/remind'

/** By the order's id: what was to be printed and wasn't. */
const owed = new Map<number, Set<PrintTemplateCode>>()

/** A reminder about this ends when the last of the order's papers is printed after all. */
export const papersOf = (orderId: number) => `订单 #${orderId} 的单据`

/** A reminder about this ends when the garment's tag is printed after all. */
export const tagOf = (itemId: number) => `衣物 #${itemId} 的标签`

export function owePapers(orderId: number, ...papers: PrintTemplateCode[]): void {
  owed.set(orderId, new Set([...(owed.get(orderId) ?? []), ...papers]))
}

export function paperIsPrinted(orderId: number, paper: PrintTemplateCode): void {
  // After a restart only the reminder is left, and may be about both.
  const left = owed.get(orderId) ?? new Set(isSaid(papersOf(orderId)) ? ['ORDER_RECEIPT', 'WASH_LABEL'] : [])
  left.delete(paper)
  if (left.size) return void owed.set(orderId, left)
  owed.delete(orderId)
  forget(papersOf(orderId))
}
