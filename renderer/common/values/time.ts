// Times come as Unix seconds; 0 and nothing mean that there is none. Most screens show the computer's own time,
// business reports the time in China, wherever the computer stands.

type Zone = 'local' | 'china'

function writer(locale: string, fields: Intl.DateTimeFormatOptions) {
  const local = new Intl.DateTimeFormat(locale, { ...fields, hourCycle: 'h23' })
  const china = new Intl.DateTimeFormat(locale, { ...fields, hourCycle: 'h23', timeZone: 'Asia/Shanghai' })
  return (seconds: number | null | undefined, zone: Zone = 'local'): string => {
    const milliseconds = Number(seconds ?? 0) * 1000
    return Number.isFinite(milliseconds) && milliseconds !== 0
      ? (zone === 'china' ? china : local).format(milliseconds)
      : '—'
  }
}

const date = { year: 'numeric', month: 'numeric', day: 'numeric' } as const
const paddedDate = { year: 'numeric', month: '2-digit', day: '2-digit' } as const
const minutes = { hour: '2-digit', minute: '2-digit' } as const
const toSeconds = { ...minutes, second: '2-digit' } as const

/** 2026/3/5 14:05:09 */
export const dateTime = writer('zh-CN', { ...date, ...toSeconds })
/** 2026/03/05 14:05 */
export const paddedDateTime = writer('zh-CN', { ...paddedDate, ...minutes })
/** 2026/3/5 */
export const dateOnly = writer('zh-CN', date)
/** 03/05 14:05 */
export const shortDateTime = writer('zh-CN', { month: '2-digit', day: '2-digit', ...minutes })
/** 2026-03-05 14:05. Sweden writes its dates so. */
export const stamp = writer('sv-SE', { ...paddedDate, ...minutes })
/** 2026-03-05 14:05:09 */
export const stampWithSeconds = writer('sv-SE', { ...paddedDate, ...toSeconds })
/** 2026-03-05 */
export const dayStamp = writer('sv-SE', paddedDate)

/** The first and the last second of the days from `first` to `last`, in the computer's time. */
export function secondsOfDays([first, last]: [Date | number, Date | number]): [number, number] {
  return [new Date(first).setHours(0, 0, 0, 0) / 1000, new Date(last).setHours(23, 59, 59, 0) / 1000]
}
