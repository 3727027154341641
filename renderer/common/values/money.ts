// Amounts are yuan texts with at most two decimals, as the back-end sends them and fields hold them. They are reckoned
// with in whole cents.

type Amount = string | number | null | undefined

/** Reads what was typed: null when it is anything but digits with at most two decimals, or too large to reckon with. */
export function readCents(text: string): number | null {
  if (!/^\d+(\.\d{1,2})?$/.test(text)) return null
  const cents = moneyCents(text)
  return Number.isSafeInteger(cents) ? cents : null
}

/** Reads a price or a payment. What is missing, below zero or no amount counts as nothing. */
export const moneyCents = (amount: Amount) => Math.max(0, signedCents(amount))

/** Reads what may be below zero, such as a balance or what a day has brought in. */
export const signedCents = (amount: Amount) => Number(exactCents(amount))

function exactCents(amount: Amount): bigint {
  const [, sign, whole = '0', fraction = ''] = /^(-?)(\d+)(?:\.(\d{1,2}))?$/.exec(String(amount ?? '')) ?? []
  const cents = BigInt(whole + fraction.padEnd(2, '0'))
  return sign ? -cents : cents
}

/** Cents as an amount: 123456 is 1234.56. */
export function formatCents(cents: number | bigint): string {
  const digits = String(cents).replace('-', '').padStart(3, '0')
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

/** An amount as screens show it behind their "¥", with two decimals: 1234.50. */
export const yuan = (amount: Amount) => formatCents(exactCents(amount))

/** The same with separators: 1,234.50. */
export const groupedYuan = (amount: Amount) => grouped(yuan(amount))

/**
 * ¥1,234.50, as business figures are written, with minus before it. Alone among these it takes more than two decimals,
 * and drops them.
 */
export function formatMoney(amount: Amount): string {
  const [, sign = '', whole = '', fraction = ''] = /^(-?)(\d*)\.?(\d*)/.exec(String(amount ?? '')) ?? []
  return `${sign}¥${grouped(`${whole || '0'}.${fraction.padEnd(2, '0').slice(0, 2)}`)}`
}

const grouped = (text: string) => text.replace(/\B(?=(\d{3})+\.)/g, ',')

export const sumCents = (amounts: readonly number[]) => amounts.reduce((sum, cents) => sum + cents, 0)

/** The sum of amounts as an amount, exact however large. */
export const sumAmounts = (amounts: readonly Amount[]) =>
  formatCents(amounts.reduce((sum, amount) => sum + exactCents(amount), 0n))

/** A percentage of an amount, halves of a cent rounded up. 12.5 % is the text "12.5" or "12.50". */
export function percentOfCents(cents: number, percent: string): number {
  return Number((BigInt(cents) * BigInt(moneyCents(percent)) + 5000n) / 10000n)
}

/**
 * Splits an amount by weight. The shares add up to it exactly, and none is above its own weight; an amount above all
 * weights together is cut to them. The last share takes what rounding left over, and what it has no room for goes to
 * those before it.
 */
export function shareCents(amount: number, weights: readonly number[]): number[] {
  const total = sumCents(weights)
  if (total === 0) return weights.map(() => 0)
  const given = Math.min(amount, total)
  const parts = weights.map(weight => ({ weight, share: Number((BigInt(given) * BigInt(weight)) / BigInt(total)) }))
  let left = given - sumCents(parts.map(part => part.share))
  for (const part of parts.toReversed()) {
    const more = Math.min(left, part.weight - part.share)
    part.share += more
    left -= more
  }
  return parts.map(part => part.share)
}
