/** The day of a time, in this computer's zone: 20260115 */
export const dayOf = (seconds: number) => new Date(seconds * 1000).toLocaleDateString('sv-SE').replaceAll('-', '')

/** The next number of the day: LD202601150004 after three others. */
export function nextOfDay(prefix: string, seconds: number, numbers: string[]): string {
  const today = prefix + dayOf(seconds)
  return today + String(numbers.filter(number => number.startsWith(today)).length + 1).padStart(4, '0')
}
