import { expect, test } from 'vitest'
import type { ConveyorLocation } from '../../../api/conveyors'
import { locationText, rackable, rackNotice } from './hangingRules'

const item = (facts: Partial<ConveyorLocation['item']>) =>
  ({ item_status: 'PROCESSING', rack_status: 'UNRACKED', process_mode: 'LOCAL', factory_status: '', ...facts }) as const

test.each([
  { facts: {}, can: true },
  { facts: { item_status: 'READY', rack_status: 'RACKED' }, can: true },
  { facts: { item_status: 'ABNORMAL' }, can: false, notice: '当前衣物上挂状态不允许' },
  { facts: { process_mode: 'FACTORY', factory_status: 'FACTORY_OUT' }, can: false, notice: '须先完成回店签收' },
  { facts: { process_mode: 'FACTORY', factory_status: 'STORE_RECEIVED' }, can: true },
  { facts: { process_mode: 'FACTORY', factory_status: 'READY', item_status: 'READY' }, can: true },
  { facts: { process_mode: 'FACTORY', factory_status: 'COMPLETED', item_status: 'COMPLETED' }, notice: '不允许' },
  { facts: { item_status: 'READY' }, located: true, can: false, notice: '衣物已有挂位' },
  { facts: {}, otherLine: true, can: true, notice: '这台输送线不适用于该衣物' },
] as const)('$facts, hanging: $located', ({ facts, notice, ...how }) => {
  const location = { located: 'located' in how, item: item(facts) }
  expect(rackable(location)).toBe('can' in how && how.can)
  const text = rackNotice(location, !('otherLine' in how))?.text
  if (notice) expect(text).toContain(notice)
  else expect(text).toBeUndefined()
})

test.each([
  [{ located: 0 }, '未分配'],
  [{ located: 1, conveyor: { conveyor_name: '外套线' }, slot: { slot_code: 'CS3-000088' } }, '外套线 · CS3-088'],
  [{ located: true }, '输送线 · 未知挂位'],
] as const)('%o hangs at %s', (location, text) => expect(locationText(location)).toBe(text))
