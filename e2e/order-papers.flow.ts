import { expect, onTestFinished, test } from 'vitest'
import type { PrintConfig } from '../bridge/desktop-api'
import { displaySlotCode } from '../bridge/slot-codes'
import { places, slotCode } from '../dev/backend/conveyors/conveyors'
import { addOrder } from '../dev/backend/orders/addOrder'
import { openProgram } from './flow'
import type { Program } from './program'
import { addGarments, holdBack, leaveUnpaid, openCounter, openOrderDesk, press, scan, takeGuest } from './steps'
import { addVirtualPrinter } from './virtual-printer'

/** Adds a printer for all papers of the store; tags can get another one. */
async function addPrinter({ page, backend }: Program) {
  const printer = await addVirtualPrinter(`desk-${process.pid}-${Date.now()}`)
  onTestFinished(() => printer.remove())
  const role = { enabled: true, autoPrint: true, copies: 1, showPrice: true, showMobile: true }
  const label = { ...role, deviceName: printer.name, paperWidthMm: 50, paperHeightMm: 30 }
  const scope = { server: backend.address, siteId: 102, storeId: 21 }
  async function setPrinters(tagPrinter = printer.name): Promise<void> {
    const config: PrintConfig = {
      version: 1,
      receipt: { ...label, paperWidthMm: 58, paperHeightMm: 200 },
      washLabel: label,
      garmentTag: { ...label, deviceName: tagPrinter },
    }
    const saved = [scope, config] as const
    await page.evaluate(([place, settings]) => window.desktop!.savePrintConfig(place, settings), saved)
  }
  await setPrinters()
  return { ...printer, setPrinters }
}

test('the wash label of an order paid at the counter says so, and printing keeps nobody waiting', async () => {
  const program = await openProgram({ as: 'chain-manager' })
  const { page, backend } = program
  const printer = await addPrinter(program)
  await openCounter(page)
  await takeGuest(page, '13600000001')
  await addGarments(page, '长袖衬衫')
  const letGo = await holdBack(page, /print-data/)
  await press(page, /^收款/)
  await press(page, /^登记收款/)
  await page.getByRole('dialog', { name: '收款登记成功' }).waitFor()
  const { order_no } = backend.state.orders.at(-1)!
  // Lets the drawer open first: on a busy machine that may take longer than the window waits for its page's answer.
  await page.evaluate(() => new Promise(resolve => requestIdleCallback(resolve)))
  await page.locator('#close-window').click()
  await program.dialog.getByText(`订单 ${order_no} 的小票和水洗唛正在打印。`).waitFor()
  await program.answerDialog('留下')
  letGo()
  expect((await printer.nextPaper()).texts).toEqual([expect.stringContaining(order_no)])
  expect((await printer.nextPaper()).texts).toEqual([expect.stringMatching(/长袖衬衫[^]*已付款/)])

  // The reminder of a failed print stays until all papers have been printed by hand.
  backend.misbehave({ path: 'laundry/order/*/print-data', how: { refuse: '打印数据生成中' }, times: 2 })
  await press(page, /继续开单/)
  await leaveUnpaid(page, '长袖衬衫')
  const complaint = page.getByText('订单已创建，但自动打印失败：打印数据生成中')
  await complaint.waitFor()
  await press(page, /继续开单/)
  await openOrderDesk(page)
  await page.getByRole('row', { name: backend.state.orders.at(-1)?.order_no }).dblclick()
  for (const paper of ['打印小票', '打印水洗唛']) {
    expect(await complaint.count()).toBe(1)
    await press(page, paper)
    await press(page, '确认打印')
    await page.getByRole('dialog', { name: '打印预览' }).waitFor({ state: 'hidden' })
  }
  await complaint.waitFor({ state: 'detached' })
})

test('if putting a garment away got no answer, its tag is printed once it is known to be ready', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { backend } = program
  let { page } = program
  const printer = await addPrinter(program)
  const order = addOrder(backend.state, { services: ['长袖衬衫', '枕套', '枕套', '枕套'], progress: 'paid' })
  const codes = order.items.map(({ item_code }) => `L1:S102:${item_code}`)
  await openOrderDesk(page)

  const placed = page.getByRole('dialog', { name: '确认衣物存放' }).getByRole('definition')

  // The first is done only after the program has looked: the second try changes nothing, tells where it hangs, and
  // prints the tag.
  await press(page, '扫码上挂')
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: 'lost-then-done' })
  await scan(page, codes[0]!)
  await page.getByRole('heading', { name: order.items[0]?.item_code }).waitFor()
  await press(page, /^(上挂存放|确认上挂)$/)
  await page.getByText('网络连接失败').waitFor()
  await backend.catchUp()
  const { conveyor, slot } = places(backend.state).get(order.items[0]!.id)!
  const place = `${conveyor.conveyor_name} · ${displaySlotCode(slotCode({ conveyor, slot }))}`
  await page.getByRole('combobox', { name: '挂位' }).click()
  await page.getByRole('option').nth(3).click()
  await press(page, '上挂存放')
  await placed.getByText(`已存放并可取 · ${place}`, { exact: true }).waitFor()
  expect((await printer.nextPaper()).codes).toEqual([codes[0]])

  // For the second garment only the answer is lost, so the program finds it in the order.
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: 'lose-answer' })
  await scan(page, codes[1]!)
  await page.getByRole('heading', { name: order.items[1]?.item_code }).waitFor()
  const printTag = await holdBack(page, /print-data/, { times: 1 })
  await press(page, /^(上挂存放|确认上挂)$/)
  await page.getByText('已放入普通待取区', { exact: true }).waitFor()
  // The next one comes only after the tag. Otherwise each could get the other's.
  const next = page.getByRole('heading', { name: order.items[2]?.item_code })
  await scan(page, codes[2]!)
  expect(await next.count()).toBe(0)
  await printTag()
  await next.waitFor()
  expect((await printer.nextPaper()).codes).toEqual([codes[1]])
  expect(await placed.getByText(/^已存放并可取/).allInnerTexts()).toEqual([
    '已存放并可取 · 普通待取区',
    `已存放并可取 · ${place}`,
  ])
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()

  await page.getByRole('row', { name: order.order_no }).dblclick()
  await press(page, '打印水洗唛')
  await press(page, '确认打印')
  await page.getByText('打印任务已发送').waitFor()
  expect((await printer.nextPaper()).codes).toEqual(codes)
  await page.keyboard.press('Escape')

  // If the tag printer is missing, no tag is printed, and the print log gets no entry.
  await printer.setPrinters('unplugged')
  await press(page, '扫码上挂')
  await scan(page, codes[2]!)
  await page.getByRole('heading', { name: order.items[2]?.item_code }).waitFor()
  await press(page, /^(上挂存放|确认上挂)$/)
  const unprinted = `衣物 ${order.items[2]?.item_code} 已存放，但标签自动打印失败：系统未检测到已配置打印机，自动打印已跳过`
  await page.getByText(unprinted).waitFor()

  await page.keyboard.press('Escape')
  const other = addOrder(backend.state, { services: ['枕套', '枕套'], progress: 'paid' })
  const [first, second] = other.items.map(({ item_code }) => item_code)
  await press(page, '刷新')
  await page.getByRole('row', { name: other.order_no }).dblclick()
  await press(page, '批量上挂（2 件）')
  await press(page, '已放好，确认存放')
  await page.getByText(`以下衣物标签打印失败：${second}、${first}`).waitFor()
  await page.keyboard.press('Escape')

  // When the garment is scanned again, its tag is printed.
  await printer.setPrinters()
  await press(page, '扫码上挂')
  for (const code of [codes[2]!, `L1:S102:${first}`]) {
    await scan(page, code)
    expect((await printer.nextPaper()).codes).toEqual([code])
  }
  await page.getByText(unprinted).waitFor({ state: 'detached' })
  await page.getByText(`以下衣物标签打印失败：${second}。`).waitFor()

  // The page crashes before it gets the answer. The tag is printed after its restart.
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: { late: 60_000 } })
  await scan(page, codes[3]!)
  await page.getByRole('heading', { name: order.items[3]?.item_code }).waitFor()
  await press(page, /^(上挂存放|确认上挂)$/)
  await expect.poll(() => order.items[3]?.item_status).toBe('READY')
  page = await program.crashPage()
  await openOrderDesk(page)
  expect((await printer.nextPaper()).codes).toEqual([codes[3]])
})
