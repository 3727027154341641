import { expect, onTestFinished, test } from 'vitest'
import { openProgram } from './flow'
import { choosePrinter, leaveUnpaid, openCounter, openPrintSettings, takeGuest } from './steps'
import { addVirtualPrinter } from './virtual-printer'

test('a printer is set up, and prints a test page and an order', async () => {
  const printer = await addVirtualPrinter(`flow-${process.pid}-settings`)
  onTestFinished(printer.remove)
  const { page, backend } = await openProgram({ as: 'chain-manager' })
  await openPrintSettings(page)

  await choosePrinter(page, '水洗唛打印机', printer.name)
  await page.getByText('关闭后此打印模板不输出金额').click()
  await page.getByRole('button', { name: '预览', exact: true }).click()
  const preview = page.getByRole('dialog', { name: '水洗唛打印机预览' })
  await preview.getByRole('button', { name: '打印', exact: true }).click()
  await page.getByText('测试页已发送到打印机').waitFor()
  const label = { width: expect.closeTo(50, 0), height: expect.closeTo(30, 0), copies: 1 }
  expect(await printer.nextPaper()).toMatchObject({ ...label, codes: ['L1:TEST:LI8X4K2M9P7Q'] })
  await preview.getByRole('button', { name: '关闭', exact: true }).click()

  await page.getByRole('tab', { name: '标签打印机' }).click()
  await page.getByLabel('纸张宽度').fill('40')
  await page.getByRole('button', { name: '预览', exact: true }).click()
  await page.getByText('当前内容可能超出纸张范围，请增大纸张宽高后再次预览').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: '关闭', exact: true }).click()

  await choosePrinter(page, '小票打印机', printer.name)
  await page.getByText('关闭后此打印模板不输出顾客手机号').click()
  await page.getByLabel('打印份数').fill('2')
  await page.getByRole('button', { name: '保存设置' }).click()
  await page.getByText('当前门店的打印配置已保存到本机').waitFor()
  await page.getByText('小票打印机已检测').waitFor()

  await openCounter(page)
  await takeGuest(page, '13900001111', '张女士')
  await leaveUnpaid(page, '长袖衬衫', '短袖衬衫')
  const { items, payable_amount } = backend.state.orders.at(-1)!
  const [shirt, blouse] = items.map(({ item_code }) => item_code)
  const receipt = await printer.nextPaper()
  expect(receipt).toMatchObject({ width: expect.closeTo(58, 0), height: expect.closeTo(200, 0), copies: 2 })
  expect(receipt.texts).toEqual([expect.stringMatching(/张女士[^]*长袖衬衫[^]*短袖衬衫/)])
  expect(receipt.texts[0]).toContain(`总计：¥${payable_amount}`)
  expect(receipt.texts[0]).not.toContain('139****1111')
  const labels = await printer.nextPaper()
  expect(labels).toMatchObject({ ...label, codes: [`L1:S102:${shirt}`, `L1:S102:${blouse}`] })
  expect(labels.texts.join()).toContain('139****1111')
  expect(labels.texts.join()).not.toContain('¥')
  await page.getByRole('button', { name: /继续开单/ }).click()

  await openPrintSettings(page)
  await page.getByRole('tab', { name: '打印记录' }).click()
  const records = page.getByRole('row', { name: '重新打印' })
  await expect.poll(() => records.count()).toBe(3)
  await page
    .getByRole('row', { name: `/ ${shirt}` })
    .getByRole('button', { name: '重新打印' })
    .click()
  await page.getByRole('button', { name: '确认打印' }).click()
  await page.getByText('重新打印任务已发送').waitFor()
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  expect(await printer.nextPaper()).toMatchObject({ ...label, codes: [`L1:S102:${shirt}`] })
  // On a busy machine the print log is written after the list was read, so the list is read until it is complete.
  const afresh = page.getByRole('button', { name: '刷新' })
  await expect.poll(() => afresh.click().then(() => records.count())).toBe(4)

  // Another store on this computer has its own printers.
  const name = page.getByRole('list').getByText(printer.name)
  const chooseStore = async (store: string) => {
    await page.getByRole('combobox', { name: '选择门店' }).click({ force: true })
    await page.getByRole('option', { name: store }).click()
  }
  await chooseStore('滨江店')
  await expect.poll(() => name.count()).toBe(0)
  await chooseStore('人民广场店')
  await expect.poll(() => name.count()).toBe(2)
})
