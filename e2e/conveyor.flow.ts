import { expect, test } from 'vitest'
import { places, slotCode } from '../dev/backend/conveyors/conveyors'
import { addOrder } from '../dev/backend/orders/addOrder'
import { displaySlotCode } from '../bridge/slot-codes'
import { openProgram } from './flow'
import { openOrderDesk, press, scan } from './steps'

test('a shirt is hung up, found, moved, taken down, hung up again and collected; screen and books agree at every step', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner', size: { width: 1280, height: 672 } })
  const { state, misbehave } = backend
  const order = addOrder(state, { services: ['长袖衬衫'], progress: 'paid', customer_name: '秦可心' })
  const other = addOrder(state, { services: ['真丝衬衫'], progress: 'paid' })
  const [shirt] = order.items
  const code = `L1:S102:${shirt!.item_code}`
  const place = () => {
    const found = places(state).get(shirt!.id)
    return found ? displaySlotCode(slotCode(found)) : ''
  }
  const card = page.getByRole('region', { name: '扫码操作' })
  const field = page.getByLabel('衣物二维码')
  const hasCursor = () => expect.poll(() => field.evaluate(input => input === document.activeElement)).toBe(true)
  const slotOf = (no: number) => page.getByRole('button', { name: new RegExp(`^${String(no).padStart(3, '0')}`) })

  await openOrderDesk(page)
  await page.getByRole('tab', { name: '衣物输送线' }).click()
  await hasCursor()
  await scan(page, code)
  await card.getByText('未分配挂位').waitFor()
  // The next scan looks up the next garment, and its Enter gives nothing away.
  await scan(page, `L1:S102:${other.items[0]!.item_code}`)
  await card.getByText('真丝衬衫').waitFor()
  await scan(page, code)
  await card.getByText('长袖衬衫').waitFor()
  expect(place()).toBe('')

  // The answer is lost, though it hangs.
  misbehave({ path: 'laundry/order/item/*/ready', how: 'lose-answer' })
  await press(page, '确认分配挂位')
  await page.getByText(/^挂位分配成功：衬衫线 · CS2-/).waitFor()
  const first = places(state).get(shirt!.id)!.slot
  await card.getByText(place()).waitFor()
  await slotOf(first.slot_no).getByText('占用').waitFor()

  await press(page, '衣物移位')
  await hasCursor()
  await scan(page, code)
  await card.getByText('目标挂位').waitFor()
  const target = state.conveyors[1]!.slots[29]!
  async function chooseTarget() {
    await card.getByRole('combobox', { name: '挂位' }).click()
    await page.getByRole('option', { name: 'CS2-030' }).click()
  }
  await chooseTarget()
  // Somebody was quicker.
  target.order_item_id = 1
  await press(page, '确认移位')
  await page.getByText('该挂位已被占用或不可用，请重新选择').waitFor()
  await slotOf(30).getByText('占用').waitFor()
  target.order_item_id = null
  await press(page, '刷新')
  await chooseTarget()
  misbehave({ path: 'laundry/conveyor/move', how: { gateway: 504 } })
  await press(page, '确认移位')
  await page.getByText('衣物已移至 衬衫线 · CS2-030').waitFor()
  expect([place(), first.order_item_id]).toEqual(['CS2-030', null])
  await hasCursor()

  await press(page, '手动释放挂位')
  const question = page.getByRole('dialog', { name: '手动释放挂位' })
  await scan(page, code)
  expect(place()).toBe('CS2-030')
  await question.getByRole('textbox').fill('顾客先看一看')
  misbehave({ path: 'laundry/conveyor/release', how: 'lose-answer' })
  await press(page, '确认释放')
  await page.getByText('挂位已释放').waitFor()
  expect([place(), shirt!.item_status]).toEqual(['', 'READY'])
  await hasCursor()

  await press(page, '分配挂位')
  await scan(page, code)
  await press(page, '确认分配挂位')
  await page
    .getByText(/^挂位分配成功/)
    .last()
    .waitFor()
  await card.getByText(place()).waitFor()

  await page.getByRole('tab', { name: '操作记录' }).click()
  await page.getByLabel('搜索操作记录').fill(shirt!.item_code)
  await page.keyboard.press('Enter')
  const log = () => page.locator('tbody tr td:nth-child(2)').allInnerTexts()
  await expect
    .poll(async () => (await log()).filter(action => action !== '找衣'))
    .toEqual(['上挂分配', '手动释放', '移位', '上挂分配'])

  await page.getByRole('tab', { name: '洗衣订单' }).click()
  await page.getByRole('row', { name: order.order_no }).dblclick()
  await page.getByText(`当前挂位：衬衫线 · ${place()}`).waitFor()
  await press(page, '确认取衣并完成订单')
  await press(page, '确定')
  await expect.poll(() => [shirt!.item_status, target.order_item_id, place()]).toEqual(['COMPLETED', null, ''])
  expect(state.conveyorLogs.at(-1)).toMatchObject({ action: 'UNRACK', item_code: shirt!.item_code })
})
