import { expect, onTestFinished, test } from 'vitest'
import type { PrintConfig } from '../bridge/desktop-api'
import { addOrder } from '../dev/backend/orders/addOrder'
import { openProgram } from './flow'
import { openOrderDesk, press, scan } from './steps'
import { addVirtualPrinter } from './virtual-printer'

test('a garment whose placement got no answer has its tag once it is known to be ready; papers are printed again', async () => {
  const printer = await addVirtualPrinter(`desk-${process.pid}`)
  onTestFinished(() => printer.remove())
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const order = addOrder(backend.state, { services: ['长袖衬衫', '枕套'], progress: 'paid' })
  const codes = order.items.map(({ item_code }) => `L1:S102:${item_code}`)
  const role = {
    enabled: true,
    autoPrint: true,
    copies: 1,
    showPrice: true,
    showMobile: true,
    deviceName: printer.name,
  }
  const label = { ...role, paperWidthMm: 50, paperHeightMm: 30 }
  const config: PrintConfig = {
    version: 1,
    receipt: { ...role, paperWidthMm: 58, paperHeightMm: 200 },
    washLabel: label,
    garmentTag: label,
  }
  const scope = { server: backend.address, siteId: 102, storeId: 21 }
  await page.evaluate(([place, settings]) => window.desktop!.savePrintConfig(place, settings), [scope, config] as const)
  await openOrderDesk(page)

  // The first is done only after the program has looked: the second try changes nothing, and prints the tag.
  await press(page, '扫码上挂')
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: 'lost-then-done' })
  await scan(page, codes[0]!)
  await page.getByRole('heading', { name: order.items[0]?.item_code }).waitFor()
  await page.keyboard.press('Control+Enter')
  await page.getByText('网络连接失败').waitFor()
  await backend.catchUp()
  await page.keyboard.press('Control+Enter')
  await page.getByText('已上挂并分配挂位').waitFor()
  expect((await printer.nextPaper()).codes).toEqual([codes[0]])

  // The second is lost for good on its way back, and found in the order.
  backend.misbehave({ path: 'laundry/order/item/*/ready', how: 'lose-answer' })
  await scan(page, codes[1]!)
  await page.getByRole('heading', { name: order.items[1]?.item_code }).waitFor()
  await page.keyboard.press('Control+Enter')
  await page.getByText('已放入普通待取区', { exact: true }).waitFor()
  expect((await printer.nextPaper()).codes).toEqual([codes[1]])
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()

  await page.getByRole('row', { name: order.order_no }).dblclick()
  await press(page, '打印水洗唛')
  await press(page, '确认打印')
  await page.getByText('打印任务已发送').waitFor()
  expect((await printer.nextPaper()).codes).toEqual(codes)
})
