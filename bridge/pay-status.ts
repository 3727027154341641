export type PayStatus = 'UNPAID' | 'PARTIAL' | 'PAID' | 'PARTIAL_REFUND' | 'REFUNDED'

export const payStatusNames: Readonly<Record<PayStatus, string>> = {
  UNPAID: '未付款',
  PARTIAL: '部分付款',
  PAID: '已付款',
  PARTIAL_REFUND: '部分退款',
  REFUNDED: '已退款',
}

/** A state without a name is shown as it came. */
export function payStatusText(status: unknown): string {
  const code = String(status ?? '').trim()
  return new Map(Object.entries(payStatusNames)).get(code) ?? code
}
