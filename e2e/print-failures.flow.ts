import { writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { openProgram } from './flow'
import { choosePrinter, leaveUnpaid, openCounter, openPrintSettings, takeGuest } from './steps'
import { addVirtualPrinter } from './virtual-printer'

test('an order is created even if printers fail, and the clerk is told why nothing was printed', async () => {
  let printer = await addVirtualPrinter(`flow-${process.pid}-failures`)
  onTestFinished(() => printer.remove())
  const { page, backend, userData } = await openProgram({ as: 'chain-manager' })
  await openPrintSettings(page)
  await choosePrinter(page, '小票打印机', printer.name)
  await page.getByRole('button', { name: '保存设置' }).click()
  await page.getByText('当前门店的打印配置已保存到本机').waitFor()
  const before = backend.state.orders.length
  const goOn = () => page.getByRole('button', { name: /继续开单/ }).click()

  await openCounter(page)
  await takeGuest(page, '13900001111', '张女士')
  await printer.refuse()
  await leaveUnpaid(page, '长袖衬衫')
  await page.getByText(/订单已创建，但自动打印失败：.*not accepting jobs/).waitFor()
  expect(backend.state.printLogs).toMatchObject([{ status: 'FAILED', device_name: printer.name }])
  await goOn()

  await printer.remove()
  printer = await addVirtualPrinter(`${printer.name}-new`)
  await leaveUnpaid(page, '长袖衬衫')
  await page.getByText('订单已创建；系统未检测到已配置打印机，自动打印已跳过').waitFor()
  // Garments without labels are easily mixed up, so the message stays.
  expect(await page.getByText('自动打印失败').isVisible()).toBe(true)
  await goOn()

  await writeFile(join(userData, 'printer-config-v1.json'), '{')
  await leaveUnpaid(page, '长袖衬衫')
  const damaged = '本地打印配置损坏，请在打印设置中恢复默认配置'
  await page.getByText(`订单已创建，但未能执行自动打印：${damaged}`).waitFor()
  await goOn()
  await openPrintSettings(page)
  await page.getByText(damaged, { exact: true }).waitFor()
  await page.getByRole('button', { name: '恢复默认设置' }).click()
  await page.getByRole('button', { name: '确认恢复' }).click()
  await page.getByText('当前门店的打印配置已保存到本机').waitFor()

  // The same page in a browser, where the desktop program is missing.
  const browserPage = await page.context().newPage()
  await browserPage.goto(page.url())
  const restart = '桌面打印模块尚未加载，请完全退出并重新启动客户端（仅刷新页面无效）'
  await browserPage.getByText(restart).waitFor()
  await openCounter(browserPage)
  await takeGuest(browserPage, '13900001111', '张女士')
  await leaveUnpaid(browserPage, '长袖衬衫')
  await browserPage.getByText(`订单已创建，但未能执行自动打印：${restart}`).waitFor()
  expect(backend.state.orders).toHaveLength(before + 4)
})
