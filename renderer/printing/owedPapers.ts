import type { PrintTemplateCode } from '../../bridge/desktop-api'
import { forget } from '../common/remind'

/** By the order's id: what was to be printed and wasn't. */
const owed = new Map<number, Set<PrintTemplateCode>>()

/** What is said of an order's papers under this ends with the last of them that is printed after all. */
export const papersOf = (orderId: number) => `订单 #${orderId} 的单据`

export function owePapers(orderId: number, ...papers: PrintTemplateCode[]): void {
  owed.set(orderId, new Set([...(owed.get(orderId) ?? []), ...papers]))
}

export function paperIsPrinted(orderId: number, paper: PrintTemplateCode): void {
  // What was said before a restart doesn't tell which of them it was about.
  const left = owed.get(orderId) ?? new Set(['ORDER_RECEIPT', 'WASH_LABEL'])
  left.delete(paper)
  if (left.size) return void owed.set(orderId, left)
  owed.delete(orderId)
  forget(papersOf(orderId))
}

/** What is being printed. A hurried clerk who prints it by hand meanwhile has it twice. */
const underWay = new Set<{ orderId: number; paper: PrintTemplateCode }>()

export async function whileUnderWay<T>(orderId: number, paper: PrintTemplateCode, print: Promise<T>): Promise<T> {
  const note = { orderId, paper }
  underWay.add(note)
  try {
    return await print
  } finally {
    underWay.delete(note)
  }
}

export const isUnderWay = (orderId: number, paper: PrintTemplateCode) =>
  [...underWay].some(note => note.orderId === orderId && note.paper === paper)
