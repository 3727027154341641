// How the preview words the print data. The printed page has its own, denser wording.
import type { PrintDocument } from '../../../bridge/desktop-api'
import { maskMobile } from '../../../bridge/mask-mobile'
import { displaySlotCode } from '../../../bridge/slot-codes'
import { dateTime } from '../../common/values/time'

export const toText = (value: unknown) => String(value ?? '').trim()

export const joinFilled = (values: readonly unknown[], separator: string) =>
  values.map(toText).filter(Boolean).join(separator)

export const amountText = (value: string | undefined) => `¥${(Number(value) || 0).toFixed(2)}`

export const mobileText = (value: unknown) => maskMobile(value) || '—'

/** Empty when the time isn't known. */
export const timeText = (seconds: number | undefined) => (Number(seconds) > 0 ? dateTime(seconds) : '')

export const storeText = ({ store }: PrintDocument) =>
  toText(store?.store_short_name) || toText(store?.store_name) || '洗护门店'

export const rackText = ({ rack }: PrintDocument) =>
  joinFilled([rack?.conveyor_name, displaySlotCode(toText(rack?.slot_code)) || rack?.slot_no], '-') || '未分配'

export const garmentText = ({ item }: PrintDocument, separator: string) =>
  joinFilled([item?.service_name, item?.wash_method_name, item?.color], separator)

export const notesText = ({ item }: PrintDocument) =>
  joinFilled([...(item?.defects ?? []), ...(item?.care ?? []), item?.remark], '、')
