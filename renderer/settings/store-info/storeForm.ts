import type { BusinessHoursEntry, StoreRecord } from '../../api/stores'

export type StoreForm = Pick<
  StoreRecord,
  'store_name' | 'service_phone' | 'province_id' | 'city_id' | 'district_id' | 'address' | 'logo' | 'description'
>

/** Opening and closing time, as "HH:mm" or whatever was typed instead. */
export type Hours = [start: string, end: string]

/** Accepts times like 1045 and 10：45, too; anything else is returned as it was typed. */
export const asTime = (text: string) => text.replace(/^(\d\d)[:：]?(\d\d)$/, '$1:$2')

const isTime = (text: string) => /^([01]\d|2[0-3]):[0-5]\d$/.test(text)

/** All half hours of a day, beginning in the hour before the given time's: for 10:45 with 09:00. */
export function timesAround(text: string): string[] {
  const first = isTime(text) ? (Number(text.slice(0, 2)) + 23) * 2 : 16
  return Array.from({ length: 48 }, (_, at) => {
    const half = (first + at) % 48
    return `${String(Math.floor(half / 2)).padStart(2, '0')}:${half % 2 ? '30' : '00'}`
  })
}

export const formOf = (store: Partial<StoreRecord>): StoreForm => ({
  store_name: store.store_name || '',
  service_phone: store.service_phone || '',
  province_id: Number(store.province_id) || 0,
  city_id: Number(store.city_id) || 0,
  district_id: Number(store.district_id) || 0,
  address: store.address || '',
  logo: store.logo || '',
  description: store.description || '',
})

/** Fields that are written together: a city means nothing in another province. */
export const place = ['province_id', 'city_id', 'district_id', 'address'] as const

const isOpen = ({ enabled }: BusinessHoursEntry) => Number(enabled) === 1

/** The hours of the first open day. */
export function shownHours(days: BusinessHoursEntry[]): Hours {
  const first = days.find(isOpen)
  return [first?.start_time || '08:00', first?.end_time || '22:00']
}

export const differsBetweenDays = (days: BusinessHoursEntry[]) => {
  const [start, end] = shownHours(days)
  return days.some(day => isOpen(day) && (day.start_time !== start || day.end_time !== end))
}

export const isAlwaysClosed = (days: BusinessHoursEntry[]) => days.length > 0 && !days.some(isOpen)

/**
 * The week to save. Changed hours apply to every open day, and closed days stay closed. A store without a week gets one
 * that is open every day.
 */
export function updatedHours(days: BusinessHoursEntry[], [start_time, end_time]: Hours, areChanged: boolean) {
  if (!days.length) return [1, 2, 3, 4, 5, 6, 7].map(week_day => ({ week_day, enabled: 1, start_time, end_time }))
  return areChanged ? days.map(day => (isOpen(day) ? { ...day, start_time, end_time } : day)) : days
}

/** The first thing that must be corrected before saving, with its field. */
export function complaint(
  form: StoreForm,
  [start, end]: Hours,
): { field: keyof StoreRecord; text: string } | undefined {
  if (!form.store_name.trim()) return { field: 'store_name', text: '请输入门店名称' }
  if (!/^[\d+\-\s()]{5,30}$/.test(form.service_phone)) return { field: 'service_phone', text: '请输入有效的门店电话' }
  if (!form.province_id || !form.city_id || !form.district_id) {
    return { field: 'district_id', text: '请选择完整的省市区' }
  }
  if (!form.address.trim()) return { field: 'address', text: '请输入详细地址' }
  if (!isTime(start) || !isTime(end) || start >= end) return { field: 'business_hours', text: '请选择有效的营业时间' }
  return undefined
}
