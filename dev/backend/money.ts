// Amounts travel as yuan with two decimals and are counted in whole cents.

/** The cents of a yuan text, or null when it is anything but digits with at most two decimals. */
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

/** With a sign where money goes away. */
export const yuan = (amount: number) => (amount / 100).toFixed(2)

export const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0)

/** So many percent of an amount, halves of a cent rounded up. */
export const percentOf = (amount: number, percent: string | number) =>
  Math.floor((amount * cents(percent) + 5000) / 10_000)

/**
 * Splits a discount over prices. The shares add up to it and none is above its price: each is rounded down,
 * and what is left over goes to the last that has room.
 */
export function share(discount: number, prices: number[]): number[] {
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
