// Amounts travel as yuan with two decimals and are counted in whole cents.

/** Reads yuan as cents; null for anything but digits with at most two decimals, so also for a negative amount. */
export function readCents(amount: unknown): number | null {
  const parts = /^(\d{1,10})(?:\.(\d{1,2}))?$/.exec(String(amount))
  return parts && Number(parts[1] + (parts[2] ?? '').padEnd(2, '0'))
}

/** The cents of an amount of the back-end's own books. */
export function cents(amount: string | number): number {
  const read = readCents(amount)
  if (read === null) throw new Error(`no amount: ${amount}`)
  return read
}

/** An amount in yuan; negative if the money is going out. */
export const yuan = (amount: number) => (amount / 100).toFixed(2)

export const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)

/** A percentage of an amount; half a cent is rounded up. */
export const percentOf = (amount: number, percent: string | number) =>
  Math.floor((amount * cents(percent) + 5000) / 10_000)

/**
 * Splits a discount over prices, whose sum it mustn't exceed, so that the shares add up to it, and none exceeds its
 * price. Shares are rounded down; the rest goes to the last prices that have room for it.
 */
export function share(discount: number, prices: number[]): number[] {
  // Most orders have none, and BigInt is slow.
  if (!discount) return prices.map(() => 0)
  const total = BigInt(sum(prices) || 1)
  const shares = prices.map(price => Number((BigInt(discount) * BigInt(price)) / total))
  let left = discount - sum(shares)
  for (let at = prices.length - 1; at >= 0 && left > 0; at--) {
    const more = Math.min(left, (prices[at] ?? 0) - (shares[at] ?? 0))
    shares[at] = (shares[at] ?? 0) + more
    left -= more
  }
  return shares
}
