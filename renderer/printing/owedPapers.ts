import type { PrintTemplateCode } from '../../bridge/desktop-api'
import { forget, isSaid } from '../common/reminders/remind'

/** By the order's id: what was to be printed and wasn't. */
const owed = new Map<number, Set<PrintTemplateCode>>()

/** What is said of an order's papers under this ends with the last of them that is printed after all. */
export const papersOf = (orderId: number) => `订单 #${orderId} 的单据`

/** What is said of a garment's tag under this ends when it is printed after all. */
export const tagOf = (itemId: number) => `衣物 #${itemId} 的标签`

export function owePapers(orderId: number, ...papers: PrintTemplateCode[]): void {
  owed.set(orderId, new Set([...(owed.get(orderId) ?? []), ...papers]))
}

export function paperIsPrinted(orderId: number, paper: PrintTemplateCode): void {
  // What was said before a restart doesn't tell which of them it was about.
  const left = owed.get(orderId) ?? new Set(isSaid(papersOf(orderId)) ? ['ORDER_RECEIPT', 'WASH_LABEL'] : [])
  left.delete(paper)
  if (left.size) return void owed.set(orderId, left)
  owed.delete(orderId)
  forget(papersOf(orderId))
}
