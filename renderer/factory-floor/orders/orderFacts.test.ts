import { expect, test } from 'vitest'
import type { FactoryOrder, FactoryOrderItem } from '../../api/factory'
import { findItems, garmentGroups, progressSteps } from './orderFacts'

const log = { id: 1, action_code: 'START_PROCESSING', operator_name: '', remark: '', create_time: 800 }
const washed = (...times: number[]) => times.map(processing_time => ({ processing_time }) as FactoryOrderItem)

test.each<[Partial<FactoryOrder>, string[]]>([
  [{ status: 'SENT' }, ['current 待入厂', 'pending 待开始', 'pending 待开始', 'pending 待开始']],
  [
    { status: 'PROCESSING', factory_receive_time: 700, items: washed(1000, 0, 900), logs: [log] },
    ['done 700', 'current 900', 'pending 待开始', 'pending 待开始'],
  ],
  [{ status: 'PROCESSING', logs: [log] }, ['pending 待开始', 'current 800', 'pending 待开始', 'pending 待开始']],
  [{ status: 'PROCESSING' }, ['pending 待开始', 'current 进行中', 'pending 待开始', 'pending 待开始']],
  [{ status: 'OUT', factory_out_time: 950 }, ['pending 待开始', 'pending 待开始', 'done 950', 'current 待签收']],
  [{ status: 'COMPLETED', store_receive_time: 990 }, [...Array<string>(3).fill('pending 待开始'), 'done 990']],
])('%j has come so far: %j', (order, steps) =>
  expect(progressSteps(order as FactoryOrder).map(({ state, time, note }) => `${state} ${time || note}`)).toEqual(
    steps,
  ),
)

const garment = (service_name: string, factory_item_code = '') =>
  ({ service_name, factory_item_code }) as FactoryOrderItem

test('the six most frequent services are named, equals in the order of their garments', () => {
  const services = ['领带', '', '大衣', '衬衫', '大衣', '西裤', '毛衣', '窗帘']
  expect(garmentGroups(services.map(name => garment(name))).map(({ name, count }) => `${name}${count}`)).toEqual([
    '大衣2',
    '领带1',
    '其他1',
    '衬衫1',
    '西裤1',
    '毛衣1',
  ])
  expect(findItems([garment('大衣', 'AB123'), garment('衬衫', 'AB1')], 'ab123 大')).toHaveLength(1)
})
