import { expect, test } from 'vitest'
import { asTime, complaint, differsBetweenDays, formOf, type Hours, shownHours, updatedHours } from './storeForm'

const open = (week_day: number, start_time: string, end_time: string) => ({
  week_day,
  enabled: 1,
  start_time,
  end_time,
})
const closed = (week_day: number) => ({ week_day, enabled: 0, start_time: '10:00', end_time: '11:00' })

test.each([
  {
    what: 'a store without a week',
    days: [],
    shown: ['08:00', '22:00'],
    untouched: [1, 2, 3, 4, 5, 6, 7].map(day => open(day, '08:00', '22:00')),
    changed: [1, 2, 3, 4, 5, 6, 7].map(day => open(day, '09:00', '18:00')),
  },
  {
    what: 'days that differ',
    days: [closed(1), open(2, '08:30', '20:00'), open(3, '08:30', '21:00')],
    shown: ['08:30', '20:00'],
    mixed: true,
    changed: [closed(1), open(2, '09:00', '18:00'), open(3, '09:00', '18:00')],
  },
  {
    what: 'days of rest only',
    days: [closed(1), closed(2)],
    shown: ['08:00', '22:00'],
    changed: [closed(1), closed(2)],
  },
])('business hours of $what', ({ days, shown, mixed = false, untouched = days, changed }) => {
  expect(shownHours(days)).toEqual(shown)
  expect(differsBetweenDays(days)).toBe(mixed)
  expect(updatedHours(days, shownHours(days), false)).toEqual(untouched)
  expect(updatedHours(days, ['09:00', '18:00'], true)).toEqual(changed)
})

const form = formOf({
  store_name: '滨江店',
  service_phone: '021-5879 0202',
  province_id: 310000,
  city_id: 310100,
  district_id: 310115,
  address: '滨江大道 1200 号',
})
const hours: Hours = ['08:00', '22:00']

test.each([
  { entry: {}, problem: '' },
  { entry: { store_name: ' ' }, problem: '请输入门店名称' },
  { entry: { service_phone: '+86 (021) 5879-0202' }, problem: '' },
  { entry: { service_phone: '9511' }, problem: '请输入有效的门店电话' },
  { entry: { service_phone: '5879 0202转8' }, problem: '请输入有效的门店电话' },
  { entry: { district_id: 0 }, problem: '请选择完整的省市区' },
  { entry: { address: '' }, problem: '请输入详细地址' },
  { entry: {}, range: ['08:00', ''] as Hours, problem: '请选择有效的营业时间' },
  { entry: {}, range: ['22:00', '02:00'] as Hours, problem: '请选择有效的营业时间' },
  { entry: {}, range: ['09:00', '09:00'] as Hours, problem: '请选择有效的营业时间' },
  { entry: {}, range: ['0945', '10：45'] as Hours, problem: '' },
  { entry: {}, range: ['1045', '2460'] as Hours, problem: '请选择有效的营业时间' },
  { entry: {}, range: ['945', '22:00'] as Hours, problem: '请选择有效的营业时间' },
])('$entry, open $range: "$problem"', ({ entry, range = hours, problem }) => {
  const [start, end] = range
  expect(complaint({ ...form, ...entry }, [asTime(start), asTime(end)])?.text ?? '').toBe(problem)
})
