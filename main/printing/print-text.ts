export const toText = (value: unknown) => String(value ?? '')

/** Trimmed texts without the empty ones. */
export const filledTexts = (values: readonly unknown[]) => values.map(value => toText(value).trim()).filter(Boolean)

/** The amount is written as the back-end sent it. */
export const money = (value: unknown) => `¥${value ?? '0.00'}`

/** Unix seconds in the computer's time zone. */
export function dateTime(value: unknown): string {
  const seconds = Number(value)
  return seconds > 0 ? new Date(seconds * 1000).toLocaleString('zh-CN', { hourCycle: 'h23' }) : '-'
}
