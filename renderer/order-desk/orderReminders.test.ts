// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { remind, reminderLines } from '../common/reminders/remind'
import { placementOf, settleDoubts } from './orderReminders'
import { testItem, testOrder } from './testOrder'

const item = testItem({ item_status: 'READY' })
const hanging = { ...item, conveyor_name: '衬衫线', conveyor_slot_code: 'CS2-000024' }

test.each([
  ['in the pickup area', item, undefined],
  ['on a line', hanging, '衣物 LI000001 登记在“衬衫线 · CS2-024”，请按登记位置存放'],
])('a garment in doubt turns out to be put away %s', (_, garment, left) => {
  remind('没有收到答复', { about: placementOf(garment) })
  settleDoubts(testOrder({ items: [garment] }))
  expect(reminderLines.value[0]?.text).toBe(left)
})
