import { expect, test } from 'vitest'
import { addBatch, completeBatch, startBatch } from '../dev/backend/factoryFloor/batches'
import { dispatch } from '../dev/backend/factoryFloor/dispatch'
import type { State } from '../dev/backend/state'
import { addOrder } from '../dev/backend/orders/addOrder'
import { openProgram } from './flow'
import { hasCursor, holdBack, openScreen, scan } from './steps'

/** Adds an order whose garments the factory has washed. */
function wash(state: State, count: number) {
  const { items } = addOrder(state, { services: Array<string>(count).fill('羊毛大衣'), progress: 'factory' })
  const bag = state.factoryOrders.at(-1)!
  for (const { garment } of bag.items) garment.factory_status = 'FACTORY_RECEIVED'
  const batch = addBatch(state, { factory_id: 31, garments: bag.items.map(sent => ({ bag, sent })) })
  startBatch(state, batch, '吴秀兰')
  completeBatch(batch)
  return { bag, items, codes: items.map(({ item_code }) => `L1:S102:${item_code}`) }
}

test('scanned garments leave together and only once, even if answers get lost', async () => {
  const program = await openProgram({ as: 'factory-worker' })
  const { page, backend } = program
  const first = wash(backend.state, 12)
  const second = wash(backend.state, 1)
  // Three requests of the screen fail, and either the home screen's count or the scan's first look-up.
  backend.misbehave({ path: 'laundry/factory/outbound', how: '500-empty', times: 4 })
  await openScreen(page, '出厂')
  await page.getByRole('button', { name: '重试' }).waitFor()
  await scan(page, second.codes[0]!)
  await page.getByText('本次已核验 1 件').first().waitFor()

  // A garment that can't leave any more isn't reported as sent.
  const leave = page.getByRole('button', { name: /^确认 \d+ 件出厂$/ })
  const yes = page.getByRole('dialog').getByRole('button', { name: '确认出厂' })
  const scanner = page.getByRole('region', { name: '扫码出厂核验' })
  second.bag.items[0]!.garment.factory_status = 'ABNORMAL'
  const refuse = await holdBack(page, /order\/\d+\/out$/, { times: 1 })
  await leave.click()
  await yes.click()
  // Whoever turned to the next order now would believe that this one has left.
  await page.getByRole('button', { name: '切换加工单', disabled: true }).waitFor()
  // A garment that is scanned now may lie in the pile that leaves.
  await page.getByLabel('扫描出厂衣物二维码').click()
  await scan(page, first.codes[0]!)
  await page.getByText(`${first.items[0]!.item_code}：扫码时正在提交，未计入，请重新扫描`).waitFor()
  await Promise.all([page.getByText(`衣物 ${second.items[0]!.item_code} 未完工或已出厂`).waitFor(), refuse()])
  await scanner.getByText(second.items[0]!.item_code).waitFor()
  second.bag.items[0]!.garment.factory_status = 'FACTORY_PROCESSING'

  await page.getByRole('button', { name: '切换加工单' }).click()
  await hasCursor(page.getByLabel('搜索待出厂加工单'))
  // Until the search is answered, the orders of the former search can't be chosen.
  const findOrder = await holdBack(page, /outbound\?.*keyword/)
  await scan(page, first.codes[0]!)
  await page.getByRole('dialog').locator('li button').first().click({ force: true })
  await findOrder()
  await page.getByRole('button', { name: first.bag.factory_order_no }).first().click()
  await page.getByLabel('扫描出厂衣物二维码').and(page.locator(':focus')).waitFor()
  const order = page.getByLabel('当前加工单')
  await order.getByText('尚待核验 12 件').waitFor()

  const showRows = await holdBack(page, /factory\/outbound\?/)
  for (const code of [...first.codes.slice(0, 10), first.codes[0]!, ...second.codes]) await scan(page, code)
  const refusal = page.getByText('一次只能核验同一加工单的衣物，请先切换加工单').first()
  await Promise.all([refusal.waitFor(), showRows()])
  await order.getByText('本次已核验 10 件').waitFor()
  await page.locator('#close-window').click()
  await program.dialog.getByText('已核验的 10 件衣物尚未确认出厂。').waitFor()
  await program.answerDialog('留下')

  // After a click on a row's button the next scan must not press it again.
  const row = page.getByRole('row').filter({ hasText: first.items[0]!.item_code })
  // A double click on 移除 must not undo the removal.
  await row.getByRole('button', { name: '移除' }).dblclick()
  await scan(page, first.codes[10]!)
  await order.getByText('本次已核验 10 件').waitFor()

  // If a scan fails under the press, its garment lies in the pile without being on the list. So the question waits.
  const judge = await holdBack(page, /outbound\?.*qr_code/, { times: 1 })
  await scan(page, second.codes[0]!)
  await leave.click()
  await judge()
  await leave.click()
  await page.getByText(`确认加工单 ${first.bag.factory_order_no} 的 10 件衣物出厂？`).waitFor()
  await scan(page, first.codes[11]!)
  await page.getByText('刚才扫描的衣物未核验，请先关闭窗口再重新扫描').waitFor()
  expect(first.bag.handovers).toHaveLength(1)

  // Garments that a colleague has sent meanwhile are named. They are taken off the list, so the next try succeeds.
  dispatch(backend.state, first.bag, first.bag.items.slice(2, 4), '罗建国')
  await yes.click()
  for (const { item_code } of first.items.slice(2, 4)) await scanner.getByText(item_code).waitFor()
  await order.getByText('尚待核验 2 件').waitFor()
  backend.misbehave({ path: 'laundry/factory/order/*/out', how: { gateway: 504 } })
  await leave.click()
  await yes.click()
  await page.getByText('8 件衣物已出厂，回店交接单已生成').waitFor()
  await order.getByText('尚待核验 2 件').waitFor()
  expect(first.bag.handovers.map(({ planned_count }) => planned_count)).toEqual([12, 2, 8])

  // Scans are taken wherever the cursor is.
  await page.getByRole('heading', { name: '出厂管理' }).click()
  await scan(page, first.codes[0]!)
  await order.getByText('尚待核验 1 件').waitFor()
  backend.misbehave({ path: 'laundry/factory/order/*/out', how: '500-empty' })
  await leave.click()
  await yes.click()
  await page.getByText('服务器暂时无法处理请求（500）').waitFor()
  await scan(page, first.codes[11]!)
  await order.getByText('尚待核验 0 件').waitFor()
  backend.misbehave({ path: 'laundry/factory/order/*/out', how: 'lost-then-done' })
  await leave.click()
  await yes.click()
  await page.getByText('网络连接失败').waitFor()
  // They leave all the same, and the next try finds them gone.
  await backend.catchUp()
  await leave.click()
  await yes.click()
  await page.getByText('2 件衣物已出厂，回店交接单已生成').waitFor()
  await order.getByText(first.bag.factory_order_no).waitFor({ state: 'hidden' })

  // A message that comes once the worker has left names its order: the screen may show another one by then.
  await page.getByRole('button', { name: '加入核验' }).first().click()
  const packed = await page.getByRole('row').filter({ hasText: '本次已核验' }).getByRole('cell').nth(1).innerText()
  const tellLeft = await holdBack(page, /\/out$/, { times: 1 })
  await leave.click()
  await yes.click()
  // The garment that is leaving is scanned once more. Once it has left, it isn't said to be missing.
  await scan(page, `L1:S102:${packed}`)
  const missing = page.getByText(`${packed}：扫码时正在提交，未计入，请重新扫描`)
  await missing.waitFor()
  await openScreen(page, '加工')
  await Promise.all([page.getByText(/^JG\d+：1 件衣物已出厂，回店交接单已生成$/).waitFor(), tellLeft()])
  await missing.waitFor({ state: 'detached' })

  await openScreen(page, '出厂')
  // What was verified may be packed by now.
  await page.getByRole('button', { name: '加入核验' }).first().click()
  await leave.click()
  await yes.waitFor()
  await page.evaluate(() => history.back())
  await page.getByText('已核验的 1 件衣物尚未确认出厂。请重新核验').waitFor()
  await openScreen(page, '出厂')
  await page.getByRole('tab', { name: '出厂记录' }).click()
  await page.getByLabel('按加工单、衣物码或门店筛选').fill(first.bag.factory_order_no)
  await page.keyboard.press('Enter')
  const rows = page.getByRole('row').filter({ hasText: first.bag.factory_order_no })
  await expect.poll(() => rows.count()).toBe(12)
  await scan(page, first.codes[3]!)
  await expect.poll(() => rows.count()).toBe(1)
})
