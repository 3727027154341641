// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { remind, reminderLines } from '../common/reminders/remind'
import { placementOf, settleDoubts } from './orderReminders'
import { testItem, testOrder } from './testOrder'

const item = testItem({ item_status: 'READY' })
const hanging = { ...item, conveyor_name: '衬衫线', conveyor_slot_code: 'CS2-000024' }

test.each([
  ['in the pickup area, without an answer', 'error', item, undefined],
  ['on a line, by a colleague', 'warning', hanging, undefined],
  ['on a line, without an answer', 'error', hanging, '衣物 LI000001 登记在“衬衫线 · CS2-024”，请按登记位置存放'],
] as const)('a garment turns out to be put away %s', (_, type, garment, left) => {
  remind('存放情况待确认', { type, about: placementOf(garment) })
  settleDoubts(testOrder({ items: [garment] }))
  expect(reminderLines.value[0]?.text).toBe(left)
})
