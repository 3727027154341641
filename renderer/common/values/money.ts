// Money is counted in whole cents. Texts come from the back-end and from fields, in yuan with at most two decimals.

/** A yuan text in cents, or null when it is anything but digits with at most two decimals. */
export function readCents(text: string): number | null {
  const parts = /^(\d+)(?:\.(\d{1,2}))?$/.exec(text)
  if (!parts) return null
  const cents = Number(parts[1] + (parts[2] ?? '').padEnd(2, '0'))
  return Number.isSafeInteger(cents) ? cents : null
}

/** The cents of an amount; an amount that can't be read counts as nothing. */
export function moneyCents(value: string | number | null | undefined): number {
  return readCents(String(value ?? '')) ?? 0
}

/** The cents of an amount that may be below zero; null for what is no amount. */
export function signedCents(value: string | number | null | undefined): number | null {
  const text = String(value ?? '').trim()
  const cents = readCents(text.replace(/^[+-]/, ''))
  return cents && text.startsWith('-') ? -cents : cents
}

/** Yuan with two decimals, without separators: 123456 is 1234.56. */
export function formatCents(cents: number): string {
  const digits = String(Math.abs(cents)).padStart(3, '0')
  return `${cents < 0 ? '-' : ''}${digits.slice(0, -2)}.${digits.slice(-2)}`
}

/** A percentage of an amount, halves of a cent rounded up. 12.5 % is the text "12.5" or "12.50". */
export function percentOfCents(cents: number, percent: string): number {
  return Number((BigInt(cents) * BigInt(moneyCents(percent)) + 5000n) / 10000n)
}

/**
 * Splits an amount by weight. The shares add up to it exactly, and none is above its own weight:
 * the last takes what rounding left over, and what it has no room for goes to those before it.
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

export const sumCents = (amounts: readonly number[]) => amounts.reduce((sum, cents) => sum + cents, 0)

/** An amount as it is shown: with two decimals, whatever was typed or sent. */
export const yuan = (amount: string | number | null | undefined) => formatCents(signedCents(amount) ?? 0)

/** ¥1,234,567.50, as business figures are written; minus stands before it, and what is below a cent is dropped. */
export function formatMoney(amount: string | number | null | undefined): string {
  const [, sign = '', whole = '', fraction = ''] = /^(-?)(\d*)\.?(\d*)/.exec(String(amount ?? '')) ?? []
  const groups = (whole || '0').replace(/\B(?=(\d{3})+$)/g, ',')
  return `${sign}¥${groups}.${fraction.padEnd(2, '0').slice(0, 2)}`
}

// From here on for sums without a limit, as over many accounts: big integers keep them exact to the cent.

/** The cents of an amount of any length; what is no amount counts as nothing. */
export function exactCents(amount: string | number | null | undefined): bigint {
  const [, sign, whole = '0', fraction = ''] = /^(-?)(\d+)(?:\.(\d{1,2}))?$/.exec(String(amount ?? '')) ?? []
  const cents = BigInt(whole + fraction.padEnd(2, '0'))
  return sign ? -cents : cents
}

/** 1,234,567.50, without a sign of its own for yuan: screens write "¥" or "¥ ". */
export const groupedAmount = (amount: string | number | null | undefined) => groupedCents(exactCents(amount))

export function groupedCents(cents: bigint): string {
  const digits = String(cents < 0n ? -cents : cents).padStart(3, '0')
  const whole = digits.slice(0, -2).replace(/\B(?=(\d{3})+$)/g, ',')
  return `${cents < 0n ? '-' : ''}${whole}.${digits.slice(-2)}`
}
