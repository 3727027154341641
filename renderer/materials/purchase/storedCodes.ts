import type { KnowledgeOrder, KnowledgePayReply } from '../../api/knowledge'

/**
 * A payment code, kept so that an unpaid order shows it again, also after a restart: the back-end might not issue a
 * second one. One without an end is never shown again.
 */
export interface KnowledgePaymentCode {
  orderNo: string
  paymentType: string
  code: string
  expiresAt: number | null
}

const keyOf = ({ site_id, buyer_user_id, id }: KnowledgeOrder) =>
  `laundry:knowledge-payment:${site_id}:${buyer_user_id}:${id}`

// If nothing can be stored, the user only has to do without the restored code.
const quietly = (deed: () => void) => {
  try {
    deed()
  } catch {
    // The dialog works without a stored code.
  }
}

export function readStoredCode(order: KnowledgeOrder, now = Date.now()): KnowledgePaymentCode | null {
  try {
    const stored = JSON.parse(localStorage.getItem(keyOf(order)) ?? 'null') as KnowledgePaymentCode | null
    if (!stored) return null
    const { orderNo, paymentType, code, expiresAt } = stored
    if (orderNo === order.order_no && paymentType && code && (expiresAt ?? 0) > Math.floor(now / 1000)) return stored
    clearStoredCode(order)
  } catch {
    // The stored code is unreadable; the next one replaces it.
  }
  return null
}

export function storeCode(order: KnowledgeOrder, paymentType: string, code: string): void {
  const entry: KnowledgePaymentCode = {
    orderNo: order.order_no,
    paymentType,
    code,
    expiresAt: order.payment_expire_at == null ? null : Number(order.payment_expire_at),
  }
  quietly(() => localStorage.setItem(keyOf(order), JSON.stringify(entry)))
}

export const clearStoredCode = (order: KnowledgeOrder) => quietly(() => localStorage.removeItem(keyOf(order)))

export function paymentCode(reply: KnowledgePayReply | null): string {
  if (typeof reply === 'string') return reply
  return String(reply?.code_url || reply?.qr_code || reply?.url || '')
}
